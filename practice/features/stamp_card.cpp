#include "practice/features/stamp_card.h"

#include <algorithm>
#include <chrono>
#include <cmath>

#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/clock.h"
#include "practice/features/accounts.h"
#include "practice/features/mail.h"
#include "practice/features/seller.h"
#include "practice/former.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/rows.h"
#include "practice/server.h"
#include "practice/stamp_card.pb.h"
#include "practice/trades.h"
#include "practice/wallet.h"
#include "protocol/cmdDataShopPurchaseConsume.pb.h"
#include "protocol/cmdDataUserStateGetAfter.pb.h"

namespace practice {

namespace {

constexpr int LevelForStamps = 7, StampPlaces = 10;
constexpr float DollarsForAStamp = 2;
constexpr const char* FullCard = "punchcardCompleted";

// When the current card ends. Each card lasts for two weeks.
std::int64_t EndOfPresentCard(const Player& player) {
    constexpr std::int64_t First = std::chrono::milliseconds(FirstMonday.time_since_epoch()).count();
    return Now(player) - (Now(player) - First) % (2 * Week) + 2 * Week;
}

pellavo::Items RewardForStamps() { return MakeItems({{"chests/velvet", 1}, {"bingoCredits", 50}}); }

void DescribeStamps(const StampCard& card, pellavo::Punchcard& told) {
    told.set_endsat(card.endsat());
    told.set_punchcountrequired(StampPlaces);
    told.set_currentpunchcount(card.stamps());
}

// How many stamps a purchase earns: the same number as on the shop's buttons. Up to ten cents may be missing, so $1.99
// is enough for two dollars.
int StampsFor(const std::string& pack) {
    constexpr int Rounded = 10, Cents = static_cast<int>(DollarsForAStamp * 100);
    const auto* const sold = FindRow(Catalogue().shoppacks(), pack);
    if (!sold || !sold->pricepackage().empty()) return 0;
    return (sold->pricetag().priceincents() + Rounded) / Cents;
}

// Whether the letter with the reward for a full card is still unopened. Don't replace the card until the player opens
// the letter: without the card, the client can't open it.
bool IsOwed(Player& player) { return HasMail(player, FullCard); }

// Returns the player's card. If the next card is due, begins it first, even if the client hasn't requested it yet. A
// full card stays until the player has opened the letter with its reward.
const StampCard& PresentCard(Player& player) {
    if (const std::int64_t end = EndOfPresentCard(player);
        !IsOwed(player) && LevelOf(player) >= LevelForStamps && player.Recall<StampCard>().endsat() != end) {
        StampCard& card = player.Change<StampCard>();
        const auto former = RestoreFormer(card, [end](const StampCard& other) { return other.endsat() == end; });
        KeepFormer(card);
        // A full card was rewarded already, so its stamps count as 0.
        if (former) card.set_stamps(std::max(card.stamps() % StampPlaces, former->stamps()));
        else if (end > card.endsat()) card.set_stamps(0);
        card.set_endsat(end);
    }
    return player.Recall<StampCard>();
}

void Stamp(Player& player, int times) {
    const StampCard before = PresentCard(player);
    const int stamps = std::min(before.stamps() + times, StampPlaces);
    if (before.endsat() <= Now(player) || stamps == before.stamps()) return;
    player.Change<StampCard>().set_stamps(stamps);
    player.GetServer().Part<Trades>().Report(player, "stamps", stamps - before.stamps());
    pellavo::MailboxMessage letter;
    letter.set_type(stamps == StampPlaces ? FullCard : "punchcardProgress");
    letter.set_previouspunchcount(before.stamps());
    DescribeStamps(player.Recall<StampCard>(), *letter.mutable_punchcard());
    if (stamps == StampPlaces) letter.mutable_punchcard()->clear_currentpunchcount();
    if (stamps == StampPlaces) *letter.mutable_package()->mutable_items() = RewardForStamps();
    SendMail(player, std::move(letter));
}

const Seller stampCardSeller{
    .Sold = [](Player& player, pellavo::ShopPurchaseConsume& push) { Stamp(player, StampsFor(push.shoppackid())); }};

// When two accounts are merged, add up the stamps on their cards. Leave out a full card: its reward is in a letter.
const Joining joinedCards([](Player& from, Player& to) {
    const StampCard owned = from.Recall<StampCard>();
    if (owned.endsat() <= Now(to) || owned.stamps() == StampPlaces) return;
    if (to.Recall<StampCard>().endsat() == owned.endsat()) Stamp(to, owned.stamps());
    else to.Change<StampCard>() = owned;
});

}  // namespace

void DescribeStampCard(Player& player, pellavo::UserStateGetAfterResponse& state) {
    const bool isOwed = IsOwed(player);
    const StampCard& card = PresentCard(player);
    if (!isOwed && (card.endsat() <= Now(player) || card.stamps() == StampPlaces)) return;
    auto& told = *state.mutable_punchcard();
    DescribeStamps(card, told);
    told.mutable_asset()->set_name("HallStampCard");
    told.set_usdtopunchratio(DollarsForAStamp);
    *told.mutable_reward()->mutable_items() = RewardForStamps();
}

}  // namespace practice
