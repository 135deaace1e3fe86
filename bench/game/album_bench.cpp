// The album is to be open 400 ms after the press. Its frames, also while many doubles are listed, should take 16 ms.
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
#include "stage/core/work_in_place.h"
#include "stage/screen/surface.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

void TheAlbumOpens(benchmark::State& state) {
    stage::SetConsoleLog(false);
    constexpr double FrameSeconds = 1.0 / 60;
    double longestWait = 0, longestRead = 0, opening = 0, listing = 0;
    std::size_t doubles = 0;
    for (auto _ : state) {
        Game game(WithPictures, "assets", {.seed = 1, .level = 60});
        game.EnterLobby(2);
        stage::Get<stage::Surface>().Resize(2400, 1080);
        // Two of each card, but no set is full: nothing pays and stands in the way.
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

        // At most what a player waits: quick frames last as long as others, and files are read between them.
        FrameWatch frames;
        double wait = 0;
        const double read = stage::SecondsInPlace();
        const PopupControllerBase* album = nullptr;
        const stage::Subscription shown = Game::GetService<IPopupService>()->OnPopupShown.Subscribe(
            [&](const PopupControllerBase& popup) { album = &popup; });
        const auto count = [&](int played) {
            const double slowest = frames.TakeSlowest();
            opening = std::max(opening, slowest);
            wait += played * std::max(slowest, FrameSeconds * 1000);
        };
        game.Press("Albums");
        count(2);
        while (!album || album->State() != PopupState::Shown) {
            game.Pass(FrameSeconds);
            count(1);
        }
        const double reading = (stage::SecondsInPlace() - read) * 1000;
        longestRead = std::max(longestRead, reading);
        longestWait = std::max(longestWait, wait + reading);
        game.Press("Trade doubles");
        game.Pass(2);
        frames.TakeSlowest();
        game.Press("Trade");
        game.Pass(2);
        listing = std::max(listing, frames.TakeSlowest());
    }
    state.counters["from the press to the open album, ms"] = longestWait;
    state.counters["of that for files, ms"] = longestRead;
    state.counters["slowest frame of opening, ms"] = opening;
    state.counters["doubles"] = static_cast<double>(doubles);
    state.counters["slowest frame of listing them, ms"] = listing;
}
BENCHMARK(TheAlbumOpens)->Unit(benchmark::kMillisecond)->Iterations(3);

}  // namespace
}  // namespace Engine
