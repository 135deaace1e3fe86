// What buttons ask for, carried out by services.
#include <gtest/gtest.h>

#include "framework/ui/widgets/video_play_service.h"
#include "game/shell/bingo_actions.h"
#include "stage/assets/template.h"
#include "stage/scene/object.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

TEST(ActionsTest, ButtonsBeginAndEndTheFilmOfTheirObject) {
    Game game;
    game.Pass(1);
    const auto screen = stage::ParseTemplate(R"({
        "Canvas": {},
        "children": [
            { "name": "Begin", "BingoActionButton": { "_actionType": "VideoPlayBegin", "_argumentType": "Object" },
              "BeginVideoPlayDataComponent": { "_channelUniqueId": "hall", "FileName": "welcome" } },
            { "name": "End", "BingoActionButton": { "_actionType": "VideoPlayEnd", "_argumentType": "Object" },
              "EndVideoPlayDataComponent": { "_channelUniqueId": "hall" } }
        ]
    })",
                                             "films");
    stage::Object& shown = screen->Instantiate();
    game.Pass(1);
    const auto films = Game::GetService<IVideoPlayService>();
    shown.Child("Begin")->Find<BingoActionButton>()->SimulateBtnPress();
    game.Pass(1);
    EXPECT_TRUE(films->GetChannel("hall"));
    shown.Child("End")->Find<BingoActionButton>()->SimulateBtnPress();
    game.Pass(1);
    EXPECT_FALSE(films->GetChannel("hall"));
}

}  // namespace
}  // namespace Engine
