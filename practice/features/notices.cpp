// Notices: news and offers that are sent to the player's inbox. Each one is a row of notices.json.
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

const Notices& AllNotices() {
    static const auto board = ReadTable<Notices>("notices.json", NoticesText);
    return board;
}

bool IsCalledFor(const Player& player, const Notices::Notice& notice) {
    const Option* const sale = Option::Find("--sale");
    return sale && sale->Of(player.GetServer()) == notice.letter().hri();
}

// Whether the notice is shown in the shop only, and never opens by itself.
bool IsForTheShop(const Notices::Notice& notice) { return notice.letter().displaytarget() == "shopStatic"; }

// Whether the player has played enough. For notices in the shop, a single round is enough. Notices that open by
// themselves wait until the player has finished a round today: before that, the calendar and the quests are shown.
bool HasPlayed(Player& player, const Notices::Notice& notice) {
    return IsForTheShop(notice) ? TimesDone(player, "rounds") > 0
                                : player.Recall<NoticesHad>().lastround() == Today(player);
}

// When the player last had this notice, in days since 1970. 0 if never.
int LastDayOf(Player& player, const std::string& what) {
    const auto& had = player.Recall<NoticesHad>().days();
    const auto last = had.find(what);
    if (last == had.end()) return 0;
    // Don't trust a date after tomorrow: it was set while the clock was ahead. Tomorrow's date can be right, if the
    // player has travelled west.
    const int today = Today(player);
    return last->second > today + 1 ? today - 1 : last->second;
}

// Whether the player must not get this notice today. Daily notices are sent once a day. Any other notice is sent only
// once, and at most one of these is sent each day.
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

// Whether the notice can be sent on this weekday and at this hour, in the player's time zone.
bool IsItsTime(const Player& player, const Notices::Notice& notice) {
    const auto now = LocalTime(player);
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
    return std::ranges::any_of(AllNotices().notices(), [&](const auto& notice) {
        // Ignore notices that can't be dismissed: they stay after they were read, and must not delay others.
        const bool isAwaited = !IsForTheShop(notice) && !notice.letter().isnondismissible();
        return isAwaited && std::ranges::any_of(letters, [&](const Letter& letter) {
            return letter.hri() == notice.letter().hri() && letter.expiresat() > Now(player);
        });
    });
}

void SendNotice(Player& player, const Notices::Notice& notice) {
    auto& had = *player.Change<NoticesHad>().mutable_days();
    had[notice.letter().hri()] = Today(player);
    if (!notice.daily()) had[AnyNews] = had[notice.letter().hri()];
    Letter letter = notice.letter();
    letter.set_type("bulletin");
    // Notices that open by themselves expire at midnight. Otherwise they would open tomorrow before the first round.
    // Daily notices in the shop expire at midnight, too.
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

// Sends the notices that are due. Notices that open by themselves are sent one at a time: while the player still has
// the letter of one, the next one waits. Letters that can't be dismissed don't delay the next one.
void SendDueNotices(Player& player) {
    bool isReading = HasNotice(player);
    for (const auto& notice : AllNotices().notices()) {
        if (!IsDue(player, notice)) continue;
        if (IsForTheShop(notice)) SendNotice(player, notice);
        else if (!std::exchange(isReading, true)) SendNotice(player, notice);
    }
}

// Allows a notice to be sent again on another day if it has expired unread. Videos, and notices that can't be
// dismissed, count as read: they always stay until they expire, even if the player has read them.
void AllowNoticeAgain(Player& player, const Letter& letter) {
    auto& had = *player.Change<NoticesHad>().mutable_days();
    const bool isKept = letter.displaytarget() == "video" || letter.isnondismissible();
    if (letter.expiresat() <= Now(player) && !isKept && had[letter.hri()] != Today(player)) had.erase(letter.hri());
}

const LobbyMailChecks noticeMailChecks{SendDueNotices};
const MailReturns noticeReturns{{"bulletin", AllowNoticeAgain}};
const DeedListener noticeRounds([](Player& player, const std::string& deed, std::int64_t) {
    if (deed == "rounds") player.Change<NoticesHad>().set_lastround(Today(player));
});

// Offers by letter

// The letter that offers this pack. Null if there is none.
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

// When two accounts are merged, notices that were sent to either of them count as received.
const Joining joinedNotices([](Player& from, Player& to) {
    auto& days = *to.Change<NoticesHad>().mutable_days();
    for (const auto& [notice, day] : from.Recall<NoticesHad>().days()) days[notice] = std::max(days[notice], day);
});

}  // namespace

}  // namespace practice
