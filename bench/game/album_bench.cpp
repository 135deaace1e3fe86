// The album is to be open 400 ms after the press. Its frames, also while many doubles are listed, should take 16 ms.
#include <chrono>
#include <functional>
#include <thread>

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

using Clock = std::chrono::steady_clock;
constexpr std::chrono::microseconds Frame{16'667};

// The game as a player has it: files are read beside frames that come sixty times a second.
void PlayUntil(const std::function<bool()>& isTrue) {
    for (auto frame = Clock::now(); !isTrue(); std::this_thread::sleep_until(frame)) {
        frame = std::max(frame + Frame, Clock::now());
        stage::Get<stage::Loop>().Step(std::chrono::duration<double>(Frame).count());
    }
}

void PlayFor(std::chrono::seconds time) {
    PlayUntil([end = Clock::now() + time] { return Clock::now() >= end; });
}

void TheAlbumOpens(benchmark::State& state) {
    stage::SetConsoleLog(false);
    double longestWait = 0, opening = 0, listing = 0;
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
        stage::LeaveWorkToThreads(true);
        PlayFor(std::chrono::seconds(3));
        doubles = feature->GetCollectiblesWithDuplicates().size();

        FrameWatch frames;
        const PopupControllerBase* album = nullptr;
        const stage::Subscription shown = Game::GetService<IPopupService>()->OnPopupShown.Subscribe(
            [&](const PopupControllerBase& popup) { album = &popup; });
        const auto press = Clock::now();
        game.Press("Albums");
        PlayUntil([&] { return album && album->State() == PopupState::Shown; });
        longestWait = std::max(longestWait, std::chrono::duration<double, std::milli>(Clock::now() - press).count());
        opening = std::max(opening, frames.TakeSlowest());
        game.Press("Trade doubles");
        PlayFor(std::chrono::seconds(2));
        frames.TakeSlowest();
        game.Press("Trade");
        PlayFor(std::chrono::seconds(2));
        listing = std::max(listing, frames.TakeSlowest());
        stage::LeaveWorkToThreads(false);
    }
    state.counters["from the press to the open album, ms"] = longestWait;
    state.counters["slowest frame of opening, ms"] = opening;
    state.counters["doubles"] = static_cast<double>(doubles);
    state.counters["slowest frame of listing them, ms"] = listing;
}
BENCHMARK(TheAlbumOpens)->Unit(benchmark::kMillisecond)->Iterations(3);

}  // namespace
}  // namespace Engine
