// The shop as a player meets it.
#include "game/album/global_collection_feature.h"
#include "game/catalogue/game_content_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/session/login_feature.h"
#include "game/shop/shop_feature.h"
#include "game/shop/shop_model.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "stage/core/stage.h"
#include "stage/screen/surface.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

std::int64_t Has(ItemType type) { return Game::GetService<InventoryBingoService>()->GetAmount(type)->GetAmount(); }

class ShopTest : public testing::Test {
protected:
    void Enter(int level = 12, std::vector<std::string> options = {}) {
        _game.emplace([](Game&) {}, "assets", practice::Options{.seed = 1, .level = level, .more = std::move(options)});
        _game->EnterLobby(2);
    }
    practice::Player& OnServer() { return *_game->server.FindPlayer(Game::GetFeature<LoginFeature>()->UserId()); }

    std::optional<Game> _game;
};

TEST_F(ShopTest, APurseOfCoinsComesAsAParcel) {
    Enter(1);
    const std::int64_t before = Has(ItemType::Coins);
    _game->Press("Coins");
    _game->Press("Buy purse_of_coins");
    _game->Press("Claim");
    _game->WaitUntil([&] { return Has(ItemType::Coins) == before + 55'000; }, "the coins");
    EXPECT_EQ(practice::Held(OnServer(), "coins"), Has(ItemType::Coins));
}

TEST_F(ShopTest, WhoRunsOutOfCreditsStandsWhereTheyAreSold) {
    Enter();
    _game->Press("PowerUps");
    for (int bought = 0; Has(ItemType::BingoCredits) >= 14 && bought < 20; ++bought) {
        _game->Press("Buy power_ups_fifteen");
        _game->Pass(1);
    }
    _game->Press("Buy power_ups_fifteen");
    _game->WaitFor("Strip of credits");
    EXPECT_EQ(
        practice::Held(OnServer(), "powerups/1"),
        dynamic_cast<BaseItemMapFeature&>(*Game::GetService<InventoryBingoService>()->GetItemFeature(ItemType::PowerUp))
            .GetAmount("1"));
}

TEST_F(ShopTest, EveryTabFromAllSides) {
    Enter(12, {"--sale night_fair"});
    _game->Press("Coins");
    for (const char* const tab : {"Credits", "Coins", "PowerUps", "Gems", "Boosters", "Chests"}) {
        _game->Press(std::string(tab) + "Tab");
        _game->Pass(1);
        EXPECT_EQ(_game->LookAtAllSizes(std::string("shop-") + tab), std::vector<std::string>()) << tab;
    }
}

}  // namespace
}  // namespace Engine
