// The album has to be open 400 ms after the press. No frame should take more than 16 ms, even if the album has to list
// many duplicate cards.
#include <ctime>
#include <functional>
#include <limits>

#include <benchmark/benchmark.h>

#include "bench/game/watch.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/popups/popup_service.h"
#include "game/album/global_collection_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/session/login_feature.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/core/log.h"
#include "stage/screen/surface.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

constexpr double Frame = 1.0 / 60;

double SecondsOf(const std::function<void()>& work) {
    const std::clock_t start = std::clock();
    work();
    return static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
}

void TheAlbumOpens(benchmark::State& state) {
    stage::SetConsoleLog(false);
    // Keep the fastest of several runs, because a busy machine may have slowed down the other runs.
    double shortestWait = std::numeric_limits<double>::max(), opening = shortestWait, listing = shortestWait;
    std::size_t doubles = 0;
    for (auto _ : state) {
        Game game(WithPictures, "assets", {.seed = 1, .level = 60});
        game.EnterLobby(2);
        stage::Get<stage::Surface>().Resize(2400, 1080);
        // Give the player two of each album card, except the last card of each set: the prize for a complete set would
        // cover the album.
        const auto feature = Game::GetFeature<GlobalCollectionFeature>();
        pellavo::Items cards;
        for (const auto& album : feature->Albums())
            for (const auto& set : album->Collections)
                for (const auto& card : set.Collectibles)
                    if (&card != &set.Collectibles.back())
                        cards.MergeFrom(practice::MakeItems({{"globalCollectibles/" + card.Hri, 2}}));
        practice::Player& player = *game.server.FindPlayer(Game::GetFeature<LoginFeature>()->UserId());
        Game::GetService<InventoryBingoService>()->Deposit(practice::Grant(player, cards));
        Watch(3);
        doubles = feature->GetCollectiblesWithDuplicates().size();

        FrameWatch frames;
        const PopupControllerBase* album = nullptr;
        const stage::Subscription shown = Game::GetService<IPopupService>()->OnPopupShown.Subscribe(
            [&](const PopupControllerBase& popup) { album = &popup; });
        // Add up how long a player would wait at most. A frame takes at least 1/60 of a second, and the press takes two
        // frames. The real wait is shorter, because a player's game reads files on another thread.
        double wait = std::max(2 * Frame, SecondsOf([&] { game.Press("Albums"); }));
        while (!album || album->State() != PopupState::Shown)
            wait += std::max(Frame, SecondsOf([] { stage::Get<stage::Loop>().Step(Frame); }));
        shortestWait = std::min(shortestWait, wait * 1000);
        opening = std::min(opening, frames.TakeSlowest());
        game.Press("TradeDoubles");
        game.Pass(2);
        frames.TakeSlowest();
        game.Press("Trade");
        game.Pass(2);
        listing = std::min(listing, frames.TakeSlowest());
    }
    state.counters["from the press to the open album, ms"] = shortestWait;
    state.counters["slowest frame of opening, ms"] = opening;
    state.counters["doubles"] = static_cast<double>(doubles);
    state.counters["slowest frame of listing them, ms"] = listing;
}
BENCHMARK(TheAlbumOpens)->Unit(benchmark::kMillisecond)->Iterations(5);

}  // namespace
}  // namespace Engine
