#include <benchmark/benchmark.h>

#include "bench/game/watch.h"
#include "game/chests/chest_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/pending_reward.h"
#include "practice/wallet.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/core/log.h"
#include "stage/screen/surface.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

// No frame may take more than 16 ms, including the drawing, from the moment when the lid opens until the last coin has
// landed.
void AChestWithEightCards(benchmark::State& state) {
    stage::SetConsoleLog(false);
    Game game(WithPictures);
    game.EnterLobby();
    stage::Get<stage::Surface>().Resize(2400, 1080);
    // Wait until everything in the lobby has been drawn once.
    Watch(2);
    pellavo::Items loot = practice::MakeItems({{"coins", 12'000}, {"bingoCredits", 40}, {"gems", 6}, {"aces", 1}});
    loot.MergeFrom(practice::MakeItems({{"xp", 500}, {"powerups/2", 3}, {"chests/oak", 1}, {"chests/velvet", 2}}));
    double worst = 0;
    for (auto _ : state) {
        bool isOver = false;
        Game::GetFeature<ChestFeature>()->ShowPopup(
            "chest4", Game::GetService<InventoryBingoService>()->Grant(loot), [&] { isOver = true; });
        // Don't measure the frames in which the popup is loaded. They read files here, whereas a player's game reads
        // them on another thread.
        game.WaitFor("OpeningChest");
        while (!isOver) {
            worst = std::max(worst, Watch(0.5));
            if (game.Shows("TapText")) game.Press("Tap");
        }
        worst = std::max(worst, Watch(1));
    }
    state.counters["worst frame, ms"] = worst;
}
BENCHMARK(AChestWithEightCards)->Unit(benchmark::kMillisecond)->Iterations(3);

}  // namespace
}  // namespace Engine
