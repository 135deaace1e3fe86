// Rewards reach the counters, whatever happens to the popup that shows them.
#include <random>

#include "framework/states/fsm.h"
#include "tests/framework/showroom_fixture.h"
#include "tests/game/inventory/wallet_fixture.h"
#include "tests/game/showroom_wallet.h"

namespace Showroom {

using namespace Engine;

// Plays the wallet at random in a running client and checks after each step that no amount is lost
// or paid twice. Win books its items in _ledger, grants them through the inventory and keeps a
// weak pointer to the reward in _rewards; DoAnything chooses between wins, claims, payments,
// reloads and changes of screen. PendingAmounts adds up the rewards that are alive but not yet
// deposited, so held plus pending must equal the ledger. After the steps the popups are closed,
// and the held amounts alone must match.
class WalletShowroomTest : public ShowroomTest {
protected:
    WalletShowroomTest() { Press("Wallet"); }

    std::int64_t Held(ItemType type) const { return _inventory->GetAmount(type)->GetAmount(); }

    const std::shared_ptr<InventoryBingoService> _inventory =
        _client->GetServiceResolver()->Resolve<InventoryBingoService>();
};

// Wins, claims and spends at random. The ledger has the amounts that a server would know.
class WalletLedgerTest : public WalletShowroomTest {
protected:
    static constexpr ItemType Kinds[] = {ItemType::Coins, ItemType::Gems, ItemType::PowerUp};
    using Amounts = std::map<ItemType, std::int64_t>;

    // The distribution includes both ends, so Roll(10) gives 0 to 9 and Roll(2) is a coin toss.
    int Roll(int sides) { return std::uniform_int_distribution<int>(0, sides - 1)(_random); }

    // Books the entries and returns them as items in one step, so the ledger can't miss something
    // that the inventory gets. Ids are left out of the sum, because _ledger has one amount for
    // each type.
    pellavo::Items AddToLedger(std::initializer_list<Entry> entries) {
        for (const Entry& entry : entries) _ledger[entry.type] += entry.amount;
        return Bundle(entries);
    }

    void Win() {
        pellavo::Items won = AddToLedger({{ItemType::Coins, Roll(5000)}, {ItemType::PowerUp, 1 + Roll(9), "3"}});
        // About half of the wins also contain a chest. Its gems and coins are booked as well, so
        // PendingAmounts must look inside chests.
        if (Roll(2))
            *won.mutable_container()->mutable_unlockedchests()->add_data()->mutable_items() =
                AddToLedger({{ItemType::Gems, 1 + Roll(20)}, {ItemType::Coins, 50}});
        auto reward = _inventory->Grant(won);
        // This must come before the move below, which may leave the local pointer empty. The list
        // is weak, so it doesn't keep a reward alive that the game has dropped.
        _rewards.push_back({reward, won});
        ShowReward(*_client->GetServiceResolver(), std::move(reward));
    }

    void Go(Way way) { _client->GetServiceResolver()->Resolve<ClientFSM>()->PerformTransition(way); }

    // Goes to the hall, which has no counters, and reloads the player's state there, because a reload doesn't update
    // counters.
    void LoadAgain() {
        for (Wait(1); !Sees("Gifts"); Wait(1)) Go(Way::ToHall);
        // The server's answer has the amounts of this moment. It arrives a little later, without what the player wins
        // in the meantime.
        _inventory->Reset();
        // This must be a copy. With 1000 coins here and a win of 200 in the next line, the answer
        // still says 1000, while the check after this step expects held plus pending to be 1200.
        const Amounts state = _ledger;
        if (Roll(2)) Win();
        Wait(0.05 * Roll(10));
        pellavo::Items all;
        for (const ItemType kind : Kinds)
            AddEntry(all, kind, state.contains(kind) ? state.at(kind) : 0, kind == ItemType::PowerUp ? "3" : "");
        _inventory->SetData(all);
    }

    void DoAnything() {
        switch (Roll(10)) {
            case 0:
            case 1: return Win();
            case 2: return Sees("Claim") ? Press("Claim") : Win();
            case 3: return PressBack();
            case 4: return PressAt({5, 5});
            case 5: return _inventory->Deposit(AddToLedger({{ItemType::Coins, -Roll(300)}}));
            // The ledger includes coins of rewards that are still pending. With 500 in the ledger
            // and 100 pending, Held must be 400 afterwards, or the check would count the 100
            // twice.
            case 6: return _inventory->SetBalance(ItemType::Coins, _ledger[ItemType::Coins]);
            case 7: return LoadAgain();
            case 8: return Go(Sees("Gifts") ? Way::ThroughFirstDoor : Way::ToHall);
            default: return Wait(0.05 * Roll(20));
        }
    }

    Amounts PendingAmounts() const {
        Amounts open;
        for (const auto& [reward, items] : _rewards) {
            const auto alive = reward.lock();
            // A reward that is gone counts as nothing. If it vanished without a deposit, the sum
            // falls short of the ledger and the test fails.
            if (!alive || alive->IsDeposited()) continue;
            // The lambda gets itself as a parameter, because it can't use its own name in its
            // body. The recursion also needs the written return type.
            const auto count = [&](const pellavo::Items& bundle, const auto& self) -> void {
                for (const auto& coins : EntriesOf<pellavo::ItemCurrency>(bundle, ItemType::Coins))
                    open[ItemType::Coins] += coins.amount();
                for (const auto& gems : EntriesOf<pellavo::ItemCurrency>(bundle, ItemType::Gems))
                    open[ItemType::Gems] += gems.amount();
                for (const auto& powerUps : EntriesOf<pellavo::Item>(bundle, ItemType::PowerUp))
                    open[ItemType::PowerUp] += powerUps.amount();
                for (const auto& chest : bundle.container().unlockedchests().data()) self(chest.items(), self);
            };
            count(items, count);
        }
        return open;
    }

    std::mt19937 _random;
    Amounts _ledger;
    std::vector<std::pair<std::weak_ptr<PendingReward>, pellavo::Items>> _rewards;
};

TEST_F(WalletLedgerTest, AmountsAgreeAfterEveryRandomStep) {
    const char* const wanted = std::getenv("PELLAVO_REWARDS");
    for (int seed = 1; seed <= (wanted ? std::atoi(wanted) : 3); ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        _random.seed(static_cast<unsigned>(seed));
        for (int step = 0; step < 60; ++step) {
            DoAnything();
            const Amounts open = PendingAmounts();
            for (const ItemType kind : Kinds)
                ASSERT_EQ(Held(kind) + (open.contains(kind) ? open.at(kind) : 0), _ledger[kind])
                    << stage::EnumName(kind) << " after step " << step;
        }
        // Close all popups: each may open the next.
        for (int i = 0; i < 50; ++i) Sees("Claim") ? PressBack() : Wait(0.2);
        for (const ItemType kind : Kinds) EXPECT_EQ(Held(kind), _ledger[kind]) << "no reward is pending any more";
        EXPECT_TRUE(Sees("Gifts") || Sees(std::to_string(_ledger[ItemType::Coins])));
        // Only the list of rewards is emptied. The ledger and the client carry on, so the next
        // seed starts with the amounts of the last one.
        _rewards.clear();
    }
}

}  // namespace Showroom
