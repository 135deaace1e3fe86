// What the player sees between claiming the prizes of a round and buying the next cards.
#include "game/round/room_feature.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/scene/transform.h"
#include "stage/screen/canvas.h"
#include "stage/screen/surface.h"
#include "stage/screen/text.h"
#include "tests/game/room_player.h"

namespace Engine {
namespace {

// Whether there is nothing between the bars at the top and the bottom: no text, and no chest that opens.
bool IsSceneryAlone() {
    constexpr float Clear = 0.5f;
    const auto height = static_cast<float>(stage::Get<stage::Surface>().Height());
    bool isAlone = true;
    stage::Get<stage::Scene>().Root().ForEach([&](stage::Object& object) {
        if (!isAlone || !object.IsActiveInHierarchy()) return;
        const auto* const text = object.Find<stage::Text>();
        const bool isSomething = (text && !text->VisibleText().empty()) || object.Name() == "OpeningChest";
        if (!isSomething || stage::GroupStateOf(object).alpha < Clear) return;
        const float y = stage::Camera::WorldToScreen(object.GetTransform().Position()).y / height;
        isAlone = y < 0.15f || y > 0.85f;
    });
    return isAlone;
}

// After a round, the player may have to press a button for each completed set, chest, new level and jigsaw. The screen
// must not stay empty for long between them.
TEST(WayOnTest, ScreenIsNeverEmptyForLong) {
    constexpr double Frame = 1.0 / 60, Longest = 0.4;
    for (const auto& [roomId, level] : {std::pair{1, 1}, {14, 40}}) {
        Game game({}, "assets", {.seed = 1, .bots = 8, .level = level});
        game.EnterLobby(1);
        Game::GetFeature<RoomFeature>()->ForceJoinRoom(roomId);
        RoomPlayer player(game, 1);
        for (int round = 1; round <= 3; ++round) {
            player.Buy(4);
            player.PlayRound();
            game.WaitFor("ClaimButton");
            game.Pass(2);
            double alone = 0, nextPress = 0;
            for (double passed = 0; !IsIn(StateId::Room) || IsSceneryAlone(); passed += Frame) {
                ASSERT_LT(passed, 60) << game.ReadScreen();
                game.Pass(Frame);
                ASSERT_TRUE(IsIn(StateId::Room) || !game.Shows("Medals"))
                    << "the medals must not appear before their room";
                alone = IsSceneryAlone() ? alone + Frame : 0;
                ASSERT_LT(alone, Longest) << "room " << roomId << ", round " << round << ", after " << passed << " s";
                if (passed < nextPress) continue;
                for (const char* const way : {"ClaimButton", "Ok", "Close"})
                    if (game.TryPress(way)) {
                        nextPress = passed + 1;
                        break;
                    }
            }
        }
    }
}

}  // namespace
}  // namespace Engine
