// The bonuses that level and loyalty tiers give when the player buys something.
#include "game/loyalty/bonus_popup.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_service.h"
#include "game/loyalty/loyalty_feature.h"
#include "stage/scene/scene.h"
#include "stage/screen/text.h"
#include "tests/game/game.h"
#include "tests/game/reading.h"

namespace Engine {
namespace {

// Returns the visible texts about one kind of bonus: the current bonus, the progress and the next bonus. `row` is
// "Seat" for the bonus of the level, and "Curtain" for the loyalty bonus.
std::string Read(const std::string& row) {
    std::string all;
    for (const char* const part : {"Now", "Way", "Next"}) {
        const stage::Object& object = *stage::Get<stage::Scene>().Root().Descendant(row + part);
        if (!object.IsActiveInHierarchy()) continue;
        for (const stage::Text* const text : object.FindAllInChildren<stage::Text>()) all += text->GetText() + '|';
    }
    return all;
}

TEST(BonusPopupTest, ShowsCurrentAndNextBonuses) {
    struct {
        int Level, StatusPoints;
        const char *Seat, *Curtain;
        Sights Icons;
    } const Players[] = {
        {8, 1000, "2|+2%| 42% |3|+4%|", "+5%| 50% |+10%|",
            {{"CurtainNow/Curtain", "progression/loyalty/linen"},
                {"CurtainNext/Curtain", "progression/loyalty/corduroy"}}},
        // There is no tier after the highest.
        {75, 250'000, "8|+14%|", "+40%|", {{"CurtainNow/Curtain", "progression/loyalty/brocade"}}},
    };
    for (const auto& player : Players) {
        Game game({}, "assets", {.seed = 1, .level = player.Level});
        game.EnterLobby();
        game.Pass(2);
        Game::GetFeature<LoyaltyFeature>()->StatusPoints = player.StatusPoints;
        Game::GetService<IPopupService>()->Show(
            Game::GetService<IControllerFactory>()->Create<LevelTierLoyaltyBonusPopupController>());
        game.WaitFor("LevelTierLoyaltyBonusPopup");
        game.Pass(1);
        game.CheckScreen("bonuses-" + std::to_string(player.Level));
        EXPECT_EQ(Read("Seat"), player.Seat);
        EXPECT_EQ(Read("Curtain"), player.Curtain);
        EXPECT_EQ(CompareWithScreen(player.Icons), "");
    }
}

}  // namespace
}  // namespace Engine
