// Doubles become what is missing, and a complete set pays.
#include "game/collectibles/achievement_feature.h"
#include "game/collectibles/collectible_item_feature.h"
#include "game/collections/collection_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/player/user_state_feature.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

// The test keeps two records of the same player in step: the server's wallet and the client's
// features. Trades go through the buttons of the popup, and the counts of both sides are compared
// afterwards. The steps build on each other, since a later trade starts with what the one before
// it left.
TEST(CollectionsTest, DoublesAreTradedUntilTheSetIsComplete) {
    Game game;
    game.WaitFor("Guest");
    game.Press("Guest");
    game.WaitFor("World tour");
    game.Pass(1);
    practice::Player& player = *game.server.FindPlayer(Game::GetFeature<UserStateFeature>()->GetUserId());
    const auto collectibles = Game::GetFeature<CollectibleItemFeature>();
    const auto inventory = Game::GetService<InventoryBingoService>();
    const auto coins = [&] { return inventory->GetAmount(ItemType::Coins)->GetAmount(); };
    // Both sides must get the items. If only one did, the next comparison of counts or coins would
    // fail even though the trade was right.
    const auto give = [&](int id, int amount) {
        const auto items = practice::MakeItems({{"collectibles/" + std::to_string(id), amount}});
        practice::Grant(player, items);
        inventory->Deposit(items);
    };
    const auto expectTheServersCounts = [&] {
        for (int id = 101101; id <= 101106; ++id)
            EXPECT_EQ(collectibles->UserCollectibles()[id],
                      practice::Held(player, "collectibles/" + std::to_string(id)))
                << id;
    };

    const auto lobby = Game::GetFeature<LobbyRoomFeature>();
    Game::GetFeature<CollectionFeature>()->ShowCollectionPopup(101, lobby->Continent(), {});
    game.WaitFor("Trade all");
    game.Pass(0.5);
    EXPECT_EQ(game.LookAtAllSizes("collection"), std::vector<std::string>());
    game.Press("Trade");
    game.Pass(1);
    EXPECT_EQ(collectibles->UserCollectibles()[101101], 1);
    EXPECT_EQ(collectibles->UserCollectibles()[101102], 1);
    expectTheServersCounts();

    // 13 become one and four of the next, and of those one becomes the one after.
    give(101101, 12);
    game.Press("TradeAll");
    game.Pass(1);
    expectTheServersCounts();
    EXPECT_EQ(collectibles->GetCurrentTier(101).Achieved, 3);

    // Read this before the claim, as the reward is checked as an increase.
    const std::int64_t before = coins();
    // 101103 goes from 1 to 4. Three of them become the missing 101104, and with 101105 and 101106
    // all six are there.
    for (const int id : {101103, 101103, 101103, 101105, 101106}) give(id, 1);
    game.Press("TradeAll");
    game.Pass(1);
    EXPECT_TRUE(Game::GetFeature<AchievementFeature>()->IsAchievementCompleted(10101));
    // The popup with the trades has to close before "Set complete!" is awaited.
    game.Press("Close");
    game.WaitFor("Set complete!");
    game.Pass(0.5);
    EXPECT_EQ(game.LookAtAllSizes("collection-complete"), std::vector<std::string>());
    game.Press("Claim");
    game.Pass(4);
    EXPECT_GT(coins(), before);
    // An increase alone would also pass with a wrong amount, so the client's coins must equal the
    // server's, too.
    EXPECT_EQ(coins(), practice::Held(player, "coins"));
    EXPECT_EQ(collectibles->GetCurrentTier(101).Tier, 2);
    EXPECT_EQ(game.TakeErrors(), std::vector<std::string>());
}

}  // namespace
}  // namespace Engine
