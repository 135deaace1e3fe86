// If a file of the chat, the tournaments or the daubers is missing, a screen may fail to open, but the player can
// continue the game.
#include <unistd.h>

#include "framework/core/action_service.h"
#include "framework/ui/popups/popup_service.h"
#include "game/round/room_feature.h"
#include "game/session/bingo_actions.h"
#include "practice/levels.h"
#include "stage/core/stage.h"
#include "stage/widgets/input.h"
#include "tests/game/game.h"
#include "tests/game/logged_exceptions.h"
#include "tests/game/room_player.h"

namespace Engine {
namespace {

// Presses the button if it is there and can be pressed.
void Try(Game& game, const std::string& name) {
    game.TryPress(name);
    game.Pass(0.5);
}

TEST(MissingSocialFiles, GameRunsWithoutChatOrTournamentFile) {
    namespace fs = std::filesystem;
    const fs::path assets = fs::temp_directory_path() / ("pellavo-company-" + std::to_string(::getpid()));
    const fs::path missing = assets.string() + "-missing";
    fs::copy("assets", assets, fs::copy_options::recursive);
    std::vector<fs::path> files = {"chat/Message.json", "tournaments/Player.json", "daubers/CustomizeDaubPopup.json"};
    if (std::getenv("PELLAVO_COMPANIES")) {
        // Whatever needs one of these files may log any exception.
        AllowLoggedException("");
        files = {"room/RoomWheel.json", "room/LeaderBoard.json", "room/LeaderBoardRow.json"};
        for (const char* const folder : {"chat", "tournaments", "daubers"})
            for (const auto& file : fs::directory_iterator(fs::path("assets") / folder))
                files.push_back(fs::path(folder) / file.path().filename());
    }
    for (const fs::path& file : files) {
        SCOPED_TRACE(file);
        fs::rename(assets / file, missing);
        {
            Game game({}, assets);
            game.EnterLobby();
            game.Pass(1);
            const auto open = [&](BingoActions popup, std::initializer_list<const char*> buttons) {
                Game::GetService<IActionService>()->RunAction(popup);
                game.Pass(2);
                for (const char* const button : buttons) Try(game, button);
                // Close the popup, or the alert that replaces it. If there is no such button, use the back key.
                Try(game, "Close");
                if (!Game::GetService<IPopupService>()->IsActiveAnyPopup()) return;
                game.PressKey(stage::Key::Escape);
                game.Pass(1);
                EXPECT_FALSE(Game::GetService<IPopupService>()->IsActiveAnyPopup());
            };
            open(BingoActions::ShowTournamentsPopup, {"DailyTab", "WeeklyTab", "FameTab", "Close"});
            game.Press("Play");
            game.WaitFor("Buy 1");
            game.Pass(1);
            for (const char* const page : {"RanksTab", "ChatTab", "WheelTab", "Spin"}) Try(game, page);
            open(BingoActions::ShowDauberSelectionPopup, {"Use", "Close"});
            RoomPlayer player(game, 1);
            player.Buy(1);
            game.WaitUntil([] { return RoomPlayer::Look().NewestBall > 0; }, "the first ball");
        }
        fs::rename(missing, assets / file);
    }
    fs::remove_all(assets);
}

}  // namespace
}  // namespace Engine
