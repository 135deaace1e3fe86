// Plays a round, from the sign-in until the player is back in the lobby. Also opens each screen for the first time. No
// frame may take more than 50 ms.
#include <string>

#include <benchmark/benchmark.h>

#include "bench/game/watch.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/screen_registry.h"
#include "game/lobby/lobby_room_feature.h"
#include "stage/core/log.h"
#include "stage/screen/surface.h"
#include "tests/game/game.h"
#include "tests/game/room_player.h"

namespace Engine {
namespace {

void FromLobbyToNextCards(benchmark::State& state) {
    stage::SetConsoleLog(false);
    std::map<std::string, double> slowest;
    for (auto _ : state) {
        Game game(WithPictures);
        FrameWatch frames;
        // Ends a part of the round: the slowest frame since the previous call is booked under the
        // given name. Call it right after the steps that belong to the part, or their frames count
        // for the next one.
        const auto note = [&](const std::string& part) {
            // A new name starts at 0, and the reference lets the next line raise the stored value
            // in place, so the worst of all iterations remains.
            double& worst = slowest[part + ", ms"];
            worst = std::max(worst, frames.TakeSlowest());
        };
        stage::Get<stage::Surface>().Resize(2400, 1080);
        game.Pass(0.1);
        // The digit in front keeps the parts in the order of play, because the map sorts them by
        // name.
        note("1 sign-in");
        game.EnterLobby(3);
        note("2 to the lobby");
        game.Press("Play");
        RoomPlayer player(game, 1);
        player.Buy(4);
        note("3 to the cards");
        player.PlayRound();
        note("4 round");
        player.ClaimRewards();
        note("5 ride");
        game.Pass(2);
        note("6 next cards");
        Game::GetFeature<LobbyRoomFeature>()->GoToLobby();
        game.WaitFor("WorldTour");
        game.Pass(3);
        note("7 back");
    }
    for (const auto& [part, worst] : slowest) state.counters[part] = worst;
}
BENCHMARK(FromLobbyToNextCards)->Unit(benchmark::kMillisecond)->Iterations(1);

void ScreensForTheFirstTime(benchmark::State& state) {
    stage::SetConsoleLog(false);
    // The keys are frame times in descending order, so begin() is the slowest screen and the label
    // starts with it. A multimap keeps both screens if two times are equal.
    std::multimap<double, std::string, std::greater<>> slowest;
    for (auto _ : state) {
        Game game(WithPictures);
        game.EnterLobby(1);
        stage::Get<stage::Surface>().Resize(2400, 1080);
        Game::GetService<IPopupService>()->ChangeBlockState(false);
        FrameWatch frames;
        game.Pass(2);
        // Drops what was measured while the lobby settled after the resize, so that the first
        // screen isn't charged for it.
        frames.TakeSlowest();
        for (const ScreenRegistry::Screen& screen : ScreenRegistry::All()) {
            // The type of a view is known once it has been added to an object, so a detached
            // object receives it just for this check. Subviews are skipped.
            if (dynamic_cast<ISubView*>(stage::Object::CreateDetached("Part")->Add(screen.View()))) continue;
            const auto controller = screen.MakeSample();
            Game::GetService<IControllerFactory>()->InjectDependencies(*controller);
            bool isAnswered = false;
            // The result itself is ignored: a screen that answers with a failure ends the wait
            // below as well.
            const auto answer = [&](const Result<>&) { isAnswered = true; };
            // Popups open through the popup service, and other controllers are initialized
            // directly. Both ways report to the same callback, so the wait below works for either.
            if (const auto popup = std::dynamic_pointer_cast<PopupControllerBase>(controller))
                Game::GetService<IPopupService>()->Show(popup, PopupDisplayMode::Regular, answer);
            else controller->Initialize(answer);
            game.WaitUntil([&] { return isAnswered; }, screen.View().Name());
            game.Pass(1);
            slowest.emplace(frames.TakeSlowest(), screen.View().Name());
            controller->Dispose();
            game.Pass(0.5);
        }
    }
    state.counters["slowest, ms"] = slowest.begin()->first;
    std::string label;
    // The cast cuts off the fraction, so 12.9 ms appears as 12.
    for (const auto& [worst, name] : slowest) label += name + " " + std::to_string(static_cast<int>(worst)) + ", ";
    state.SetLabel(label);
}
BENCHMARK(ScreensForTheFirstTime)->Unit(benchmark::kMillisecond)->Iterations(1);

}  // namespace
}  // namespace Engine
