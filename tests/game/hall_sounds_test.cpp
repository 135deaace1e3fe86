// What is heard, and whether it was ready.
#include <algorithm>
#include <set>

#include "framework/ui/popups/popup_service.h"
#include "game/round/room_feature.h"
#include "stage/scene/scene.h"
#include "stage/sound/audio_source.h"
#include "tests/game/game.h"
#include "tests/game/room_player.h"

namespace Engine {
namespace {

// Right now, by path.
std::set<std::string> Heard() {
    std::set<std::string> names;
    const auto* const sounds = stage::Get<stage::Scene>().Find("SoundService");
    for (const auto* source : sounds ? sounds->FindAll<stage::AudioSource>() : std::vector<stage::AudioSource*>())
        if (source->IsPlaying() && source->Clip()) names.insert(source->Clip()->AssetName());
    return names;
}

TEST(HallSounds, OfARoundAreReadyAndEachBallHasOneNote) {
    Game game;
    game.EnterLobby(1);
    Game::GetFeature<RoomFeature>()->JoinRoom(1);
    RoomPlayer player(game, 1);
    player.Buy(4);
    std::set<std::string> unprepared;
    std::ptrdiff_t mostNotes = 0;
    game.afterFrame = [&] {
        const std::set<std::string> heard = Heard();
        std::ranges::copy_if(heard, std::inserter(unprepared, unprepared.end()),
            [](const std::string& name) { return name.starts_with("sounds/popups/"); });
        mostNotes = std::max(mostNotes, std::ranges::count_if(heard, [](const std::string& name) {
            return name.find("/sfx_Game_daub_correct") != name.npos;
        }));
    };
    player.PlayRound();
    game.Pass(20);
    EXPECT_EQ(unprepared, std::set<std::string>()) << "these belong into sounds/round";
    EXPECT_EQ(mostNotes, 1);
}

TEST(HallSounds, PaperIsHeardWhereverItLies) {
    Game game;
    game.EnterLobby(1);
    const auto popups = Game::GetService<IPopupService>();
    for (const char* const door : {"Shop", "MyCar"}) {
        std::set<std::string> heard;
        game.afterFrame = [&] { heard.merge(Heard()); };
        game.Press(door);
        game.Pass(1);
        EXPECT_TRUE(heard.contains("sounds/lobby/sfx_Popup_In")) << door;
        game.afterFrame = {};
        popups->CloseAllPopups(PopupCloseCommand::Close);
        game.Pass(1);
    }
}

}  // namespace
}  // namespace Engine
