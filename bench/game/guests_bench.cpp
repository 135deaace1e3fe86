#include <benchmark/benchmark.h>

#include "bench/game/watch.h"
#include "game/friends/kin_feature.h"
#include "game/player/user_state_feature.h"
#include "practice/guests.pb.h"
#include "practice/player.h"
#include "stage/core/log.h"
#include "stage/screen/surface.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

// No frame may take more than 50 ms while the list of forty invited friends opens, or more than 16 ms while the player
// unfolds the details of one friend.
void FortyGuests(benchmark::State& state) {
    constexpr int Guests = 40;
    stage::SetConsoleLog(false);
    Game game(WithPictures);
    game.EnterLobby();
    stage::Get<stage::Surface>().Resize(2400, 1080);
    practice::Player& player = *game.server.FindPlayer(Game::GetFeature<UserStateFeature>()->GetUserId());
    for (int i = 0; i < Guests; ++i) {
        auto& guest = *player.Change<practice::Guests>().add_guests();
        guest.set_userid(game.server.SignIn("", 0).Id());
        // Otherwise, a popup announces the guest.
        guest.set_isseatclaimed(true);
    }
    const auto kin = Game::GetFeature<KinFeature>();
    kin->GetKinLeaderBoard();
    game.WaitUntil([&] { return kin->GetKinUsers().size() == Guests; }, "the guests");
    Watch(2);

    double opening = 0, unfolding = 0;
    for (auto _ : state) {
        kin->ShowFriendsRewardsPopup(0);
        opening = std::max(opening, Watch(2));
        game.Press("More");
        unfolding = std::max(unfolding, Watch(1));
        game.Press("Close");
        Watch(1);
    }
    state.counters["worst frame opening, ms"] = opening;
    state.counters["worst frame unfolding, ms"] = unfolding;
}
BENCHMARK(FortyGuests)->Unit(benchmark::kMillisecond)->Iterations(3);

}  // namespace
}  // namespace Engine
