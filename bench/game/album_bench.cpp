// The album: open 400 ms after the press, and no frame above 16 ms while it opens or a hundred doubles are listed.
#include <benchmark/benchmark.h>

#include "bench/game/watch.h"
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

void TheAlbumOpens(benchmark::State& state) {
    stage::SetConsoleLog(false);
    double wait = 0, opening = 0, doubles = 0;
    for (auto _ : state) {
        Game game(WithPictures, "assets", {.seed = 1, .level = 20});
        game.EnterLobby(2);
        stage::Get<stage::Surface>().Resize(2400, 1080);
        pellavo::Items cards;
        for (const auto& card : Game::GetFeature<GlobalCollectionFeature>()->TryGetCollection("harbour_tea")->Collectibles)
            cards.MergeFrom(practice::MakeItems({{"globalCollectibles/" + card.Hri, 20}}));
        practice::Player& player = *game.server.FindPlayer(Game::GetFeature<LoginFeature>()->UserId());
        Game::GetService<InventoryBingoService>()->Deposit(practice::Grant(player, cards));
        game.Press("Claim");
        Watch(3);

        const auto start = std::chrono::steady_clock::now();
        game.Press("Albums");
        while (!game.Shows("Harbour Tea")) opening = std::max(opening, Watch(0.01));
        const std::chrono::duration<double, std::milli> waited = std::chrono::steady_clock::now() - start;
        wait = std::max(wait, waited.count());
        opening = std::max(opening, Watch(1));
        game.Press("Trade doubles");
        Watch(2);
        game.Press("Trade");
        doubles = std::max(doubles, Watch(2));
    }
    state.counters["from the press to the album, ms"] = wait;
    state.counters["slowest frame of opening, ms"] = opening;
    state.counters["slowest frame of listing doubles, ms"] = doubles;
}
BENCHMARK(TheAlbumOpens)->Unit(benchmark::kMillisecond)->Iterations(3);

}  // namespace
}  // namespace Engine
