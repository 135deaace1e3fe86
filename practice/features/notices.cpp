// The notice board: what is new, and what is sold by letter. Each notice is a row of notices.json.
#include <algorithm>

#include "practice/clock.h"
#include "practice/deeds.h"
#include "practice/features/accounts.h"
#include "practice/features/album.h"
#include "practice/features/mail.h"
#include "practice/features/maintenance.h"
#include "practice/features/race.h"
#include "practice/features/seller.h"
#include "practice/json_table.h"
#include "practice/levels.h"
#include "practice/mail.pb.h"
#include "practice/notices.pb.h"
#include "practice/notices_text.h"
#include "practice/option.h"
#include "practice/player.h"
#include "practice/server.h"
#include "protocol/cmdDataShopPurchaseConsume.pb.h"

namespace practice {

namespace {

using std::chrono::days;
using std::chrono::hours;
using Letter = pellavo::MailboxMessage;

constexpr const char* AnyNews = "news";

const Notices& TheBoard() {
    static const auto board = ReadTable<Notices>("notices.json", NoticesText);
    return board;
}

bool IsCalledFor(const Player& player, const Notices::Notice& notice) {
    const Option* const sale = Option::Find("--sale");
    return sale && sale->Of(player.GetServer()) == notice.letter().hri();
}

// It stands on its shelf, and opens nowhere else.
bool IsForTheShop(const Notices::Notice& notice) { return notice.letter().displaytarget() == "shopStatic"; }

// First he shall play. What opens by itself waits for the first round of each day: calendar and quests come before it.
bool HasPlayed(Player& player, const Notices::Notice& notice) {
    return IsForTheShop(notice) ? TimesDone(player, "rounds") > 0
                                : player.Recall<NoticesHad>().lastround() == Today(player);
}

// The day on which he last had it, since 1970. 0 if he never had.
int LastDayOf(Player& player, const std::string& what) {
    const auto& had = player.Recall<NoticesHad>().days();
    const auto last = had.find(what);
    if (last == had.end()) return 0;
    // Or the clock was ahead then. Where he travels, it may be yesterday again.
    const int today = Today(player);
    return last->second > today + 1 ? today - 1 : last->second;
}

// Each piece of news comes once, and no two on a day.
bool HasHad(Player& player, const Notices::Notice& notice) {
    const std::string& hri = notice.letter().hri();
    if (notice.daily()) return LastDayOf(player, hri) == Today(player);
    return player.Recall<NoticesHad>().days().contains(hri) || LastDayOf(player, AnyNews) == Today(player);
}

bool Concerns(Player& player, const Notices::Notice& notice) {
    if (notice.duringrace() && !NextRaceWindow(player.GetServer(), Now(player)).IsOpenAt(Now(player))) return false;
    if (notice.withnewalbum() && DayOfNewAlbum(player) <= LastDayOf(player, notice.letter().hri())) return false;
    if (notice.onfacebook() && !IsOnFacebook(player)) return false;
    return !notice.aftermaintenance() || player.GetServer().Part<Maintenance>().sentAway.contains(player.Id());
}

// By his own clock.
bool IsItsTime(const Player& player, const Notices::Notice& notice) {
    const auto now = TimeOnHisClock(player);
    const auto today = std::chrono::floor<days>(now);
    const int weekday = static_cast<int>(std::chrono::weekday(today).c_encoding());
    const bool isItsDay = notice.days().empty() || std::ranges::find(notice.days(), weekday) != notice.days().end();
    return isItsDay && now - today >= hours(notice.fromhour());
}

bool IsDue(Player& player, const Notices::Notice& notice) {
    if (HasHad(player, notice) || !Concerns(player, notice)) return false;
    return IsCalledFor(player, notice) ||
           (HasPlayed(player, notice) && LevelOf(player) >= notice.fromlevel() && IsItsTime(player, notice));
}

bool HasNotice(Player& player) {
    const auto& letters = player.Recall<PostBox>().letters();
    return std::ranges::any_of(TheBoard().notices(), [&](const auto& notice) {
        // One that stays after it was read keeps nobody waiting.
        const bool isAwaited = !IsForTheShop(notice) && !notice.letter().isnondismissible();
        return isAwaited && std::ranges::any_of(letters, [&](const Letter& letter) {
            return letter.hri() == notice.letter().hri() && letter.expiresat() > Now(player);
        });
    });
}

void Pin(Player& player, const Notices::Notice& notice) {
    auto& had = *player.Change<NoticesHad>().mutable_days();
    had[notice.letter().hri()] = Today(player);
    if (!notice.daily()) had[AnyNews] = had[notice.letter().hri()];
    Letter letter = notice.letter();
    letter.set_type("bulletin");
    // What opens by itself must not do so tomorrow, before he has played.
    if (notice.daily() || !IsForTheShop(notice)) letter.set_expiresat(NextMidnight(player));
    if (letter.displaytarget() == "sale") {
        letter.set_bulletinrecurrenceendsat(letter.expiresat());
        for (const auto& entry : notice.letter().asset().context())
            if (entry.type() == "purchase")
                (*letter.mutable_shoppackitems())[entry.value()] = WithShopBonus(player, entry.value());
    }
    if (notice.aftermaintenance()) player.GetServer().Part<Maintenance>().sentAway.erase(player.Id());
    SendMail(player, std::move(letter));
}

// One at a time: whoever has closed the first may hear of the next.
void PinNotices(Player& player) {
    bool isReading = HasNotice(player);
    for (const auto& notice : TheBoard().notices()) {
        if (!IsDue(player, notice)) continue;
        if (IsForTheShop(notice)) Pin(player, notice);
        else if (!std::exchange(isReading, true)) Pin(player, notice);
    }
}

// Nobody has read it in time: it comes again, after the first round of another day, unless today's hangs there already.
// What is never thrown away, such as a film, stays until midnight in any case.
void PinAgain(Player& player, const Letter& letter) {
    auto& had = *player.Change<NoticesHad>().mutable_days();
    const bool isKept = letter.displaytarget() == "video" || letter.isnondismissible();
    if (letter.expiresat() <= Now(player) && !isKept && had[letter.hri()] != Today(player)) had.erase(letter.hri());
}

const LobbyPostmen noticePostmen{PinNotices};
const MailReturns noticeReturns{{"bulletin", PinAgain}};
const DeedListener noticeRounds([](Player& player, const std::string& deed, std::int64_t) {
    if (deed == "rounds") player.Change<NoticesHad>().set_lastround(Today(player));
});

// What is sold by letter

// Nothing when he has none that sells this.
Letter* FindSale(Player& player, const std::string& pack) {
    for (Letter& letter : *player.Change<PostBox>().mutable_letters())
        for (const auto& entry : letter.asset().context())
            if (letter.displaytarget() == "sale" && entry.type() == "purchase" && entry.value() == pack) return &letter;
    return nullptr;
}

bool SellsByLetter(Player& player, const std::string& pack) {
    const Letter* const sale = FindSale(player, pack);
    return sale && sale->expiresat() > Now(player) && sale->cooldownexpiresat() <= Now(player);
}

std::optional<pellavo::Items> GoodsByLetter(Player& player, const std::string& pack) {
    const Letter* const sale = FindSale(player, pack);
    if (!sale) return {};
    const auto goods = sale->shoppackitems().find(pack);
    return goods == sale->shoppackitems().end() ? std::nullopt : std::optional(goods->second);
}

void CountSale(Player& player, pellavo::ShopPurchaseConsume& push) {
    Letter* const sale = FindSale(player, push.shoppackid());
    if (!sale) return;
    sale->set_purchasecount(sale->purchasecount() + 1);
    if (sale->purchasecount() >= sale->purchaselimit()) return ThrowAway(player, std::string(sale->id()));
    sale->set_cooldownexpiresat(Now(player) + sale->purchasecooldownms());
}

const Seller noticeSeller{.Sells = SellsByLetter, .Gives = GoodsByLetter, .Sold = CountSale};

// Nobody has the same notice twice.
const Joining joinedNotices([](Player& from, Player& to) {
    auto& days = *to.Change<NoticesHad>().mutable_days();
    for (const auto& [notice, day] : from.Recall<NoticesHad>().days()) days[notice] = std::max(days[notice], day);
});

}  // namespace

}  // namespace practice
