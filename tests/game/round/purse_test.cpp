// Measures what players pay and win in half an hour of rounds, as beginners and at higher levels. docs/economy.md has
// the figures. PELLAVO_ROUNDS=240 plays this many rounds at each level, and prints the results.
#include <cstdlib>
#include <map>

#include <gtest/gtest.h>

#include "content/gcMain.pb.h"
#include "game/round/balls_line_feature.h"
#include "game/round/card_purchase_feature.h"
#include "game/round/room_feature.h"
#include "practice/catalogue.h"
#include "practice/deeds.h"
#include "practice/features/collections.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/rooms/rooms.h"
#include "practice/wallet.h"
#include "protocol/cmdDataChestUnlock.pb.h"
#include "protocol/cmdDataCollectibleTradeAll.pb.h"
#include "tests/game/console_player.h"
#include "tests/practice/ask.h"

namespace Engine {
namespace {

constexpr int Rounds = 12, Cards = 4;
constexpr int HarbourLight = 101, BallsToCharge = 10;
constexpr const char* PowerUps[] = {
    "UsePowerupCoins", "UsePowerupDoublePayout", "UsePowerupHouses", "UsePowerupDoubleXP", "UsePowerupBingoCredits"};
// Player actions that count towards achievements and quests.
constexpr const char* Deeds[] = {"bingos", "early_bingos", "first_places", "columns", "wins_with_four_cards", "daubs"};

struct Purse {
    std::int64_t cost = 0, coins = 0, credits = 0, gems = 0;
    std::map<std::string, std::int64_t> deeds;
};

// Runs a command on the server, and ignores a refusal.
void Do(practice::Player& player, const std::string& command,
    const google::protobuf::Message& request = pellavo::ChestUnlockRequest()) {
    try {
        practice::Ask(player, command, request);
    } catch (const practice::Refusal&) {
    }
}

// Opens all chests and trades duplicate souvenirs, as a player does between two rounds.
void LookAfterThings(practice::Player& player) {
    for (const auto& chest : practice::Catalogue().chests()) {
        pellavo::ChestUnlockRequest request;
        request.set_chest(chest.hri());
        while (practice::Held(player, "chests/" + chest.hri()) > 0) Do(player, "ChestUnlock", request);
    }
    for (const auto& [tier, pieces] : practice::TiersOf(HarbourLight)) {
        pellavo::CollectibleTradeAllRequest request;
        request.set_collection_id(HarbourLight);
        request.set_rolling_group_id(tier);
        Do(player, "CollectibleTradeAll", request);
    }
}

// Plays half an hour of rounds. Adds to `sum` what the player has paid for cards, how their balances have changed, and
// what they have done.
void PlayHalfHour(int level, int stake, std::uint64_t seed, Purse& sum) {
    ConsolePlayer console(seed);
    auto& rooms = console.server.Part<practice::Rooms>();
    rooms.bots = 8;
    rooms.rigging.isPlain = false;
    console.Enter(1);
    practice::Player& player = console.OnServer();
    const auto held = [&](const char* item) { return practice::Held(player, item); };
    practice::LiftToLevel(player, level);
    practice::Grant(player, {{"coins", 100'000}});
    LookAfterThings(player);
    const std::int64_t coins = held("coins"), credits = held("bingoCredits"), gems = held("gems");
    std::int64_t before = 0;
    const auto paid = console.Feature<CardPurchaseFeature>()->OnCardsPurchaseCompleted.Subscribe(
        [&](const auto&, const RoomData* data) { sum.cost += data ? before - held("coins") : 0; });
    // Use a power-up after every tenth ball, and a different kind each time.
    int ball = 0;
    const auto called = console.Feature<BallsLineFeature>()->OnBallAppeared.Subscribe([&](const BallsLineData&) {
        if (++ball % BallsToCharge == 0) Do(player, PowerUps[ball / BallsToCharge % std::size(PowerUps)]);
    });
    for (int round = 0; round < Rounds; ++round) {
        before = held("coins");
        console.Feature<RoomFeature>()->Data()->ShadowTier = stake;
        console.PlayRound(1, Cards);
        LookAfterThings(player);
    }
    sum.coins += held("coins") - coins;
    sum.credits += held("bingoCredits") - credits;
    sum.gems += held("gems") - gems;
    for (const char* const deed : Deeds) sum.deeds[deed] += practice::TimesDone(player, deed);
}

// At each level, rounds must be worth their price, without making the player rich.
TEST(PurseTest, RewardsCoverTheCostOfCards) {
    const char* const wanted = std::getenv("PELLAVO_ROUNDS");
    const int halfHours = wanted ? std::max(std::atoi(wanted) / Rounds, 1) : 3;
    for (const auto& [level, stake] : {std::pair(1, 1), std::pair(5, 2), std::pair(15, 3), std::pair(40, 5)}) {
        Purse sum;
        for (int seed = 1; seed <= halfHours; ++seed) PlayHalfHour(level, stake, static_cast<std::uint64_t>(seed), sum);
        if (wanted)
            std::printf("level %d, stake %d: cards cost %lld, coins %+lld, credits %+lld, gems %+lld\n", level, stake,
                static_cast<long long>(sum.cost / halfHours), static_cast<long long>(sum.coins / halfHours),
                static_cast<long long>(sum.credits / halfHours), static_cast<long long>(sum.gems / halfHours));
        for (const auto& [deed, times] : sum.deeds)
            if (wanted) std::printf("    %s: %.1f\n", deed.c_str(), static_cast<double>(times) / halfHours);
        EXPECT_GT(sum.coins, -sum.cost / 3) << "at level " << level;
        EXPECT_LT(sum.coins, 4 * sum.cost) << "at level " << level;
    }
}

}  // namespace
}  // namespace Engine
