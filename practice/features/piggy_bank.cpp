#include "practice/features/piggy_bank.h"

#include <algorithm>

#include "practice/clock.h"
#include "practice/features/accounts.h"
#include "practice/features/seller.h"
#include "practice/former.h"
#include "practice/handlers.h"
#include "practice/piggy_bank.pb.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataPigBankFetch.pb.h"
#include "protocol/cmdDataShopPurchaseConsume.pb.h"

namespace practice {

namespace {

// The credits in a new piggy bank, the credits that each bingo adds, and the most that it can hold. A new piggy bank
// has as many credits as the shop sells for the same price.
constexpr int AtFirst = 100, ForABingo = 2, AtMost = 230;
constexpr const char* Pack = "money_box";

void DescribePiggyBank(const MoneyBox& box, pellavo::PigBank& told) {
    told.set_active(true);
    told.set_currentbingocredits(box.credits());
    told.set_minbingocredits(AtFirst);
    told.set_maxbingocredits(AtMost);
    told.set_shoppack(Pack);
}

void BeginNext(MoneyBox& box) {
    box.set_credits(AtFirst);
    box.set_isbeingsold(false);
}

// Starts a new piggy bank when the client first requests it in a new week. If it started at midnight, the piggy bank
// could change while the player is looking at it.
void FetchPiggyBank(Player& player, const pellavo::PigBankFetchRequest&, pellavo::PigBankFetchResponse& answer) {
    if (const std::int64_t end = NextMonday(player.GetServer()); player.Recall<MoneyBox>().endsat() != end) {
        auto& box = player.Change<MoneyBox>();
        const auto former = RestoreFormer(box, [end](const MoneyBox& other) { return other.endsat() == end; });
        KeepFormer(box);
        if (former) box.set_credits(std::max(box.credits(), former->credits()));
        else if (end > box.endsat()) BeginNext(box);
        box.set_endsat(end);
    }
    auto& box = player.Change<MoneyBox>();
    // In an earlier version, a new piggy bank may have had fewer credits.
    box.set_credits(std::max(box.credits(), AtFirst));
    DescribePiggyBank(box, *answer.mutable_pigbank());
    answer.mutable_pigbank()->set_endsat(box.endsat());
}

const Handlers piggyBankHandlers{Command("PigBankFetch", FetchPiggyBank)};

std::optional<pellavo::Items> SellPiggyBank(Player& player, const std::string& pack) {
    if (pack != Pack) return {};
    player.Change<MoneyBox>().set_isbeingsold(true);
    return MakeItems({{"bingoCredits", player.Recall<MoneyBox>().credits()}});
}

const Seller piggyBankSeller{
    .Sells = [](Player& player,
                 const std::string& pack) { return pack == Pack && player.Recall<MoneyBox>().credits() > 0; },
    .Gives = SellPiggyBank,
    .Sold =
        [](Player& player, pellavo::ShopPurchaseConsume& push) {
            if (push.shoppackid() != Pack) return;
            const MoneyBox& box = player.Recall<MoneyBox>();
            if (box.isbeingsold()) {
                // Include credits that were added since the purchase began.
                *push.mutable_receiveditems() = MakeItems({{"bingoCredits", box.credits()}});
                player.Change<MoneyBox>().set_endsat(NextMonday(player.GetServer()));
                ClearWithLater(player.Change<MoneyBox>(), BeginNext);
            }
            DescribePiggyBank(player.Recall<MoneyBox>(), *push.mutable_pigbank());
        }};

// Keeps the fuller piggy bank when two accounts are merged.
const Joining joinedBoxes([](Player& from, Player& to) {
    const MoneyBox owned = from.Recall<MoneyBox>(), other = to.Recall<MoneyBox>();
    // A piggy bank from an earlier week doesn't count, however full it is.
    const bool isFuller = other.endsat() == owned.endsat() && other.credits() < owned.credits();
    if (other.endsat() < owned.endsat() || isFuller) to.Change<MoneyBox>() = owned;
});

}  // namespace

void FillPiggyBank(Player& player, int bingos, pellavo::GameSummaryResponse& summary) {
    const int before = player.Recall<MoneyBox>().credits();
    if (before == 0) return;
    const int charged = std::min(ForABingo * bingos, AtMost - before);
    player.Change<MoneyBox>().set_credits(before + charged);
    auto& progress = *summary.mutable_pigbankprogress();
    progress.set_previousbingocredits(before);
    progress.set_chargedbingocredits(charged);
    progress.set_discardedbingocredits(ForABingo * bingos - charged);
    progress.mutable_pigbank()->set_active(true);
    progress.mutable_pigbank()->set_currentbingocredits(before + charged);
}

}  // namespace practice
