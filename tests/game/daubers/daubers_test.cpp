/*
 * Buys a dauber by calling DauberFeature directly, without the popup, and compares the coins held
 * by the client and by the server. The purchase is first refused for lack of coins, then made
 * twice, and finally the dauber is selected with a colour and must still be there after a restart.
 */
#include "game/daubers/dauber_feature.h"
#include "game/player/user_state_feature.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

TEST(DaubersTest, ADauberIsBoughtOnceAndKept) {
    Game game;
    const auto enter = [&] {
        game.WaitFor("WorldTour");
        auto daubers = Game::GetFeature<DauberFeature>();
        daubers->LoadConfigurations();
        // The list may still be empty right after the load call, and the searches below need it
        // filled.
        game.WaitUntil([&] { return !daubers->Daubers().empty(); }, "the daubers");
        game.Pass(1);
        return daubers;
    };
    game.Press("Guest");
    auto daubers = enter();
    const auto priced = std::ranges::find_if(daubers->Daubers(),
        [](const DauberModel& dauber) { return !dauber.Owned && dauber.Price.container().currencies().has_coins(); });
    ASSERT_NE(priced, daubers->Daubers().end());
    const int id = priced->Id;
    const std::int64_t price = priced->Price.container().currencies().coins().data(0).amount(),
                       coins = Game::Held(ItemType::Coins);
    // Captures daubers by reference, so after the restart it reads the newly fetched feature.
    const auto isOwned = [&] { return std::ranges::find(daubers->Daubers(), id, &DauberModel::Id)->Owned; };
    practice::Player* player = game.server.FindPlayer(Game::GetFeature<UserStateFeature>()->GetUserId());

    // On the server, the player has no coins left.
    const auto taken = practice::Charge(*player, practice::MakeItems({{"coins", practice::Held(*player, "coins")}}));
    daubers->PurchaseDauber(id);
    game.Pass(2);
    EXPECT_FALSE(isOwned());
    EXPECT_EQ(Game::Held(ItemType::Coins), coins);
    // Gives back the client's balance, so both sides start equal.
    practice::Grant(*player, practice::MakeItems({{"coins", coins}}));

    for (int i = 0; i < 2; ++i) {
        daubers->PurchaseDauber(id);
        game.Pass(2);
        EXPECT_TRUE(isOwned());
        // With 20000 coins and a price of 5000, both rounds must end at 15000; a second charge
        // would leave 10000.
        EXPECT_EQ(Game::Held(ItemType::Coins), coins - std::abs(price)) << "the dauber must be paid for only once";
        EXPECT_EQ(practice::Held(*player, "coins"), Game::Held(ItemType::Coins));
    }

    const DauberColorModel& color = daubers->Colors().back();
    daubers->SelectDauber(id);
    daubers->SelectColor(color.Id);
    // Copied, since color refers to a list from before the restart.
    const auto expected = color.Color;
    // Takes no arguments, so both selections must be made first.
    daubers->UpdateDauber();
    game.Pass(2);
    game.StartAgain();
    daubers = enter();
    EXPECT_TRUE(isOwned());
    EXPECT_EQ(daubers->GetCurrentDaub(), daubers->GetDaubSprite(id));
    EXPECT_EQ(daubers->GetCurrentDaubColor(), expected);
}

}  // namespace
}  // namespace Engine
