// Tests how many popups open by themselves before a player who returns every day can play.
#include <chrono>

#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/popups/popup_service.h"
#include "practice/deeds.h"
#include "practice/features/mail.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/core/clock.h"
#include "stage/system/preferences.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

using namespace std::chrono_literals;

// Sales, events and seasons follow the calendar, so only a whole week shows them together. In this week, a season and
// an album end.
constexpr int Days = 7;
constexpr std::size_t PopupsAtMost = 3;

// Closes popups until no more follow, and returns their names.
std::vector<std::string> ReadPopups(Game& game) {
    constexpr double Quiet = 5;
    std::vector<std::string> popups;
    const auto service = Game::GetService<IPopupService>();
    const auto listening =
        service->OnPopupShown.Subscribe([&](PopupControllerBase& popup) { popups.push_back(typeid(popup).name()); });
    for (double quiet = 0; quiet < Quiet; quiet += 0.5) {
        game.Pass(0.5);
        if (!service->IsActiveAnyPopup() && !service->IsLoadingAnyPopup()) continue;
        quiet = 0;
        service->CloseCurrent(PopupCloseCommand::Close);
    }
    return popups;
}

class MorningsTest : public testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(Levels, MorningsTest, testing::Values(12, 20, 30, 60));

TEST_P(MorningsTest, DailyStartOpensAtMostThreePopups) {
    int day = 0;
    const auto prepare = [&day](Game& game) {
        auto& preferences = stage::Get<stage::Preferences>();
        if (day == 0)
            for (const char* const seen : {"HighwayPassId", "questsLastDisplay", "WeekendRaceTimeStamp"})
                preferences.Delete(seen);
        stage::Get<stage::Clock>().Pass(day * 86400 - game.server.Now());
    };
    Game game(prepare, "assets",
        {.start = std::chrono::sys_days{std::chrono::January / 19 / 2027} + 19h,
            .seed = 1,
            .level = GetParam(),
            .more = {"--day 1"}});
    game.skipsIdleFrames = true;
    game.EnterLobby();
    // Don't count the popups of the first day, when the player sees everything for the first time.
    practice::Player& player = game.OnServer();
    practice::Grant(player, {{"highwayPassPoints", 60}, {"globalCollectibles/fog_bell", 1}});
    ReadPopups(game);
    while (++day < Days) {
        // On the evening before, the player has played a round, and has closed the game before reading the news.
        practice::Count(player, "rounds");
        practice::CheckMailAfterAnswer(player);
        game.Pass(1);
        game.StartAgain();
        game.WaitFor("WorldTour");
        const auto popups = ReadPopups(game);
        EXPECT_LE(popups.size(), PopupsAtMost) << "day " << day + 1 << ": " << testing::PrintToString(popups);
    }
}

}  // namespace
}  // namespace Engine
