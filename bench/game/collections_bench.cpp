// A jigsaw of 20 pieces, the largest there is.
#include <benchmark/benchmark.h>

#include "bench/game/watch.h"
#include "content/gcMain.pb.h"
#include "game/catalogue/collection.h"
#include "game/catalogue/game_content_feature.h"
#include "game/collections/collectible_item_feature.h"
#include "game/collections/collection_feature.h"
#include "game/collections/puzzle.h"
#include "stage/core/log.h"
#include "stage/screen/surface.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

constexpr int Pieces = 20, LanternCoast = 201;

void InstallLargeJigsaw() {
    const auto feature = Game::GetFeature<GameContentFeature>();
    pellavo::GameContent content = feature->GameContent();
    for (auto& collection : *content.mutable_c_collection()) {
        if (collection.id() != LanternCoast) continue;
        collection.clear_collectible_ids();
        for (int i = 0; i < Pieces; ++i) {
            auto& piece = *content.add_c_collectible();
            piece.set_id(900'000 + i);
            piece.set_name("Piece " + std::to_string(i + 1));
            piece.set_rolling_group_id(1);
            collection.add_collectible_ids(piece.id());
        }
    }
    feature->Install(content);
}

// Opens and closes a jigsaw of which the player has every other piece. No frame may take more than 50 ms.
void OpenAJigsaw(benchmark::State& state) {
    stage::SetConsoleLog(false);
    Game game(WithPictures);
    game.EnterLobby();
    stage::Get<stage::Surface>().Resize(2400, 1080);
    InstallLargeJigsaw();
    const auto collections = Game::GetFeature<CollectionFeature>();
    const GameContentCollection& jigsaw = *collections->TryGetCollection(LanternCoast);
    CollectibleDictionary held;
    for (int i = 0; i < Pieces; i += 2) held.Set(900'000 + i, i);
    Watch(2);
    double worst = 0;
    for (auto _ : state) {
        collections->ShowCollectionPopup(jigsaw, held, true);
        worst = std::max(worst, Watch(1.5));
        game.Press("Close");
        worst = std::max(worst, Watch(0.5));
    }
    state.counters["worst frame, ms"] = worst;
}
BENCHMARK(OpenAJigsaw)->Unit(benchmark::kMillisecond)->Iterations(3);

// Measures how long it takes to cut all pieces. The game does this in the background, and each piece appears as soon as
// it is ready.
void CutAJigsaw(benchmark::State& state) {
    const stage::Texture picture(1200, 570, {200, 100, 50, 255});
    const PuzzleConfigData puzzle = *TryGetPuzzleConfig(Pieces);
    for (auto _ : state)
        for (int i = 0; i < puzzle.PuzzleLength(); ++i) benchmark::DoNotOptimize(CutPiece(picture, puzzle, i).Width());
}
BENCHMARK(CutAJigsaw)->Unit(benchmark::kMillisecond);

// Measures how long it takes to draw the seams between the pieces. The game does this in the background.
void DrawItsSeams(benchmark::State& state) {
    const PuzzleConfigData puzzle = *TryGetPuzzleConfig(Pieces);
    for (auto _ : state)
        benchmark::DoNotOptimize(DrawSeams({1200, 570}, puzzle, [](int, int) {
            return stage::Color{1, 1, 1, 1};
        }).Width());
}
BENCHMARK(DrawItsSeams)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Engine
