// The change jar: players get back a part of what they pay, after five purchases.

#include <algorithm>

#include "content/gcLoyaltyProgram.pb.h"
#include "practice/cashback.pb.h"
#include "practice/clock.h"
#include "practice/features/accounts.h"
#include "practice/features/loyalty.h"
#include "practice/features/seller.h"
#include "practice/former.h"
#include "practice/handlers.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "protocol/cmdCashbackModifierGet.pb.h"
#include "protocol/cmdDataCashbackClaim.pb.h"
#include "protocol/cmdDataShopGet.pb.h"
#include "protocol/cmdDataShopPurchaseConsume.pb.h"

namespace practice {

namespace {

constexpr int LevelForCashback = 10, StampsToOpen = 5, PercentBack = 10, JarsPerWeek = 3;

bool IsJarFull(const ChangeJar& jar) { return jar.stamps() >= StampsToOpen; }

void EmptyJar(ChangeJar& jar) {
    jar.set_stamps(0);
    jar.set_cents(0);
}

// How many cents the player can have in vouchers, which depends on their loyalty tier.
std::int64_t MostVouchers(Player& player) { return LoyaltyTierOf(player).bonuses().vouchercentcap(); }

// The player's jar. Begins a new one each week, unless the old one is full and hasn't been opened yet.
ChangeJar& JarOf(Player& player) {
    constexpr int LeastPrice = 99;
    auto& jar = player.Change<ChangeJar>();
    // The player can't open a full jar if that would give them more vouchers than allowed. Usually, they can spend some
    // vouchers first. If they have too few for the cheapest pack, reduce the contents of the jar instead.
    if (const auto left = Held(player, "voucherCents"); IsJarFull(jar) && left < LeastPrice)
        jar.set_cents(std::min(jar.cents(), MostVouchers(player) - left));
    const std::int64_t end = NextMonday(player.GetServer());
    if (jar.endsat() == end) return jar;
    const auto former = RestoreFormer(jar, [end](const ChangeJar& other) { return other.endsat() == end; });
    KeepFormer(jar);
    // A full jar is kept for the new week. Empty the copy that KeepFormer has made, so that the player gets the change
    // only once.
    if (IsJarFull(jar)) EmptyJar(*jar.mutable_former()->rbegin());
    else if (!former && end > jar.endsat()) EmptyJar(jar);
    if (former) {
        jar.set_stamps(std::max(jar.stamps(), former->stamps()));
        jar.set_cents(std::max(jar.cents(), former->cents()));
    }
    jar.set_claims(former ? former->claims() : 0);
    jar.set_endsat(end);
    return jar;
}

bool CanOpen(Player& player, const ChangeJar& jar) {
    return IsJarFull(jar) && Held(player, "voucherCents") + jar.cents() <= MostVouchers(player);
}

void DescribeJar(Player& player, pellavo::Cashback& told) {
    const ChangeJar& jar = JarOf(player);
    told.set_active(true);
    told.set_stampsrequired(StampsToOpen);
    told.set_stampcount(jar.stamps());
    told.set_canclaim(CanOpen(player, jar));
    told.set_maxclaims(JarsPerWeek);
    told.set_numclaims(jar.claims());
    told.set_pot(static_cast<int>(jar.cents()));
    told.set_cashbackinpct(PercentBack);
    *told.mutable_items() = MakeItems({{"voucherCents", jar.cents()}});
    told.mutable_recurrence()->set_startsat(jar.endsat() - Week);
    told.mutable_recurrence()->set_endsat(jar.endsat());
    told.mutable_recurrence()->set_interval(-1);
    told.mutable_recurrence()->set_duration(-1);
}

const Seller cashbackSeller{
    .Shows =
        [](Player& player, pellavo::ShopGetResponse& shop) {
            if (LevelOf(player) >= LevelForCashback) DescribeJar(player, *shop.mutable_cashback());
        },
    .Sold =
        [](Player& player, pellavo::ShopPurchaseConsume& push) {
            ChangeJar& jar = JarOf(player);
            if (LevelOf(player) < LevelForCashback || jar.claims() >= JarsPerWeek) return;
            const int cents = MoneyPaid(push);
            if (cents > 0) {
                jar.set_stamps(std::min(jar.stamps() + 1, StampsToOpen));
                jar.set_cents(std::min(jar.cents() + cents * PercentBack / 100, MostVouchers(player)));
            }
            // Describe the jar even if no money was paid: the player may have spent vouchers, and can now open a full
            // jar that was over the limit before.
            if (cents > 0 || CanOpen(player, jar)) DescribeJar(player, *push.mutable_cashback());
        },
};

void ClaimJar(Player& player, const pellavo::CashbackClaimRequest&, pellavo::CashbackClaimResponse& answer) {
    ChangeJar& jar = JarOf(player);
    if (!CanOpen(player, jar)) throw Refusal{};
    const std::int64_t cents = jar.cents();
    ClearWithLater(jar, EmptyJar);
    jar.set_claims(jar.claims() + 1);
    *answer.mutable_receiveditems() = Grant(player, {{"voucherCents", cents}});
    DescribeJar(player, *answer.mutable_cashback());
}

// Tells the client what part of a price the player gets back. With the experiment webapp_cashback, the client shows it
// on each price.
void FetchCashbackLabel(
    Player& player, const pellavo::CashbackModifierGetRequest&, pellavo::CashbackModifierGetResponse& answer) {
    if (!player.GetServer().GetOptions().flags.contains("webapp_cashback") || LevelOf(player) < LevelForCashback ||
        JarOf(player).claims() >= JarsPerWeek)
        return;
    answer.set_result(PercentBack / 100.f);
    answer.set_label(std::to_string(PercentBack) + "% back");
}

const Handlers cashbackHandlers{Command("CashbackClaim", ClaimJar), Command("CashbackModifierGet", FetchCashbackLabel)};

// When two accounts are merged, the stamps and the change of both go into one jar.
const Joining joinedJars([](Player& from, Player& to) {
    const ChangeJar owned = JarOf(from);
    ChangeJar& jar = JarOf(to);
    jar.set_stamps(std::min(jar.stamps() + owned.stamps(), StampsToOpen));
    jar.set_cents(std::min(jar.cents() + owned.cents(), MostVouchers(to)));
});

}  // namespace

}  // namespace practice
