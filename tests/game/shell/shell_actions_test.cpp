// The actions that buttons can trigger.
#include <filesystem>

#include <gtest/gtest.h>

#include "framework/ui/widgets/video_play_service.h"
#include "game/session/bingo_actions.h"
#include "stage/assets/template.h"
#include "stage/core/enum.h"
#include "stage/scene/object.h"
#include "stage/system/files.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

TEST(ActionsTest, ButtonsPlayAndStopTheirVideo) {
    Game game;
    game.Pass(1);
    // Both data components name the channel "hall". That shared name is how the End button reaches
    // the film that the Begin button started.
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
    // The channel is looked up a second after the press, not directly after it, so the action may
    // take some frames to have its effect.
    game.Pass(1);
    EXPECT_TRUE(films->GetChannel("hall"));
    shown.Child("End")->Find<BingoActionButton>()->SimulateBtnPress();
    game.Pass(1);
    // A stopped video must give up its channel. The check above, that the channel existed, keeps
    // this one from passing when nothing was ever played.
    EXPECT_FALSE(films->GetChannel("hall"));
}

// Each action is bound, and a template or an inbox message names it.
TEST(ActionsTest, EachActionIsBoundAndUsed) {
    Game game({}, "assets", {.seed = 1, .level = 30});
    game.EnterLobby();
    // Joins the practice server's notices and the text of the JSON files under assets into one
    // string, which is then searched once per action. A file that can't be read adds nothing.
    std::string templates = stage::ReadFile("practice/notices.json").value_or("");
    for (const auto& entry : std::filesystem::recursive_directory_iterator("assets"))
        if (entry.path().extension() == ".json") templates += stage::ReadFile(entry.path()).value_or("");
    const auto actions = Game::GetService<IActionService>();
    stage::ForEachEnumerator<BingoActions>([&](BingoActions action, std::string_view name) {
        // This platform has no sign-in with Apple.
        if (action == BingoActions::None || name.ends_with("Apple")) return;
        EXPECT_TRUE(actions->IsBound(action)) << name;
        // The quotation marks are part of the search. Without them, an action would count as used
        // when its name is only a piece of a longer one, as VideoPlay is in VideoPlayBegin.
        EXPECT_NE(templates.find('"' + std::string(name) + '"'), templates.npos) << name;
    });
}

}  // namespace
}  // namespace Engine
