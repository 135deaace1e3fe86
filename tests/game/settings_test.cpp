// The player's choices, what he is told before the server rests, and what the game reports of itself.
#include <nlohmann/json.hpp>

#include "framework/ui/sound_service.h"
#include "game/recovery/pending_maintenance_feature.h"
#include "practice/features/maintenance.h"
#include "practice/reports.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

// The extra time after the lobby appears lets it settle before a test presses anything.
void EnterLobby(Game& game) {
    game.WaitFor("Guest");
    game.Press("Guest");
    game.WaitFor("World tour");
    game.Pass(2);
}

TEST(SettingsTest, ChoicesAreHeardAtOnceAndLast) {
    Game game;
    EnterLobby(game);
    game.Press("Settings");
    game.WaitFor("FullScreen");
    game.Pass(1);
    // The list names what is wrong with the screen, so an empty one is the wanted result.
    EXPECT_EQ(game.LookAtAllSizes("settings"), std::vector<std::string>());
    EXPECT_FALSE(game.Shows("Support")) << "nobody helps yet";
    game.Press("Music");
    game.Press("Gender");
    // The effects weren't touched and must stay on, which shows that the music switch doesn't
    // silence them too. The service is looked up on each call, so the check also works after the
    // restart.
    const auto isChosen = [] {
        const AudioSwitchSettings sound = Game::GetService<SoundService>()->GetAudioSwitchSettings();
        return !sound.IsMusicOn && sound.IsSoundOn && !sound.IsVoiceMale;
    };
    EXPECT_TRUE(isChosen());
    game.StartAgain();
    game.WaitFor("World tour");
    EXPECT_TRUE(isChosen());
}

TEST(MaintenanceTest, ThePlayerHearsOfItInTimeAndComesBackAfterwards) {
    Game game;
    EnterLobby(game);
    game.server.Part<practice::Maintenance>().Announce();
    game.WaitFor("A short interval");
    game.Pass(1);
    EXPECT_EQ(game.LookAtAllSizes("maintenance"), std::vector<std::string>());
    game.Press("Ok");
    // The same notice again comes later, and never after the deadline.
    Game::GetFeature<PendingMaintenanceFeature>()->TryShowMaintenancePopup(60'000);
    // The wait is longer than the notice's own time, so a popup that was merely late would be
    // noticed.
    game.Pass(100);
    EXPECT_FALSE(game.Shows("A short interval"));
    game.WaitUntil([&] { return game.server.Part<practice::Maintenance>().IsResting(); }, "the maintenance");
    game.WaitFor("Connection lost");
    game.Pass(1);
    // While the server rests, closing the alert leads only to the next notice. The same button is
    // pressed again after the maintenance has ended, and then leads to the lobby.
    game.Press("Close");
    game.WaitFor("We'll be right back");
    game.WaitUntil([&] { return !game.server.Part<practice::Maintenance>().IsResting(); }, "its end");
    game.Press("Close");
    game.WaitFor("World tour");
}

// Whatever the game reports has its line in assets/Analytics/events.json.
TEST(AnalyticsTest, ReportsSayWhatHappenedAndToWhom) {
    Game game;
    EnterLobby(game);
    // The wait gives the game time to send its reports before they are read.
    game.Pass(30);
    for (const std::string& error : game.TakeErrors())
        EXPECT_EQ(error.find("There is no analytics config"), error.npos);

    std::map<std::string, nlohmann::json> events;
    for (const std::string& text : game.server.Part<practice::Reports>().Events) {
        const auto event = nlohmann::json::parse(text);
        // Name and category form the key, and a later event replaces an earlier one with the same
        // key.
        events[event.at("event_name").get<std::string>() + " " + event.at("event_category").get<std::string>()] = event;
    }
    for (const char* name :
         {"appLaunched complete", "app_start completed", "signin completed", "lobby_shown completed"})
        EXPECT_TRUE(events.contains(name)) << name;
    const nlohmann::json& lobby = events["lobby_shown completed"];
    // The default 0 makes a missing level or missing coins fail, just like a wrong value.
    EXPECT_EQ(lobby.value("user_level", 0), 1);
    EXPECT_GT(lobby.value("coins", 0), 0);
    EXPECT_TRUE(lobby.contains("duration"));
}

}  // namespace
}  // namespace Engine
