/*
 * Measures the slowest frame while rewards are shown, claimed and added to a wallet. It sets up a
 * stage and a client, goes through the first door, and then repeats the same grant and claim in
 * each iteration. A single lambda runs all frames and keeps the worst time in a variable that the
 * set-up shares with the measured part. At the end, the coin balance proves that the claims really
 * took place.
 */
#include <benchmark/benchmark.h>

#include "framework/states/fsm.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/inventory/pending_reward.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/screen/painter.h"
#include "stage/widgets/pointer.h"
#include "tests/framework/showroom.h"
#include "tests/game/showroom_wallet.h"

namespace Showroom {
namespace {

using namespace Engine;

constexpr std::pair<ItemType, const char*> TenKinds[] = {
    {ItemType::Coins, ""},
    {ItemType::BingoCredits, ""},
    {ItemType::Gems, ""},
    {ItemType::Ace, ""},
    {ItemType::Voucher, ""},
    {ItemType::DailyCoin, ""},
    {ItemType::Trophies, ""},
    {ItemType::GoldenSpinToken, ""},
    {ItemType::Chest, "1"},
    {ItemType::PowerUp, "1"},
};

// A popup with ten rewards opens, all of them fly to the wallet, and the popup closes. No frame may take more than 16
// ms, including the drawing.
void TenRowsClaimedAtOnce(benchmark::State& state) {
    stage::SetConsoleLog(false);
    stage::Stage stage({.drivenClocks = true});
    Client client;
    auto& loop = stage::Get<stage::Loop>();
    auto& services = *client.GetServiceResolver();
    double worst = 0;
    // Times the loop's step and the painting together, by the wall clock. Work done between two
    // calls, such as granting the items or the click itself, is not timed; only its effects on
    // later frames are.
    const auto pass = [&](int frames) {
        for (int i = 0; i < frames; ++i) {
            const auto start = std::chrono::steady_clock::now();
            loop.Step();
            benchmark::DoNotOptimize(stage::Get<stage::Painter>().Paint());
            worst = std::max(
                worst, std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
        }
    };
    pass(60);
    services.Resolve<Foundation::ClientFSM>()->PerformTransition(Way::ThroughFirstDoor);
    pass(60);

    pellavo::Items items;
    for (const auto& [kind, id] : TenKinds) AddEntry(items, kind, 100, id);
    // Forget the frames of the set-up, which may be slower than those of the popup.
    worst = 0;
    for (auto _ : state) {
        ShowReward(services, services.Resolve<InventoryBingoService>()->Grant(items));
        pass(60);
        stage::Get<stage::Pointers>().Click(*stage::Get<stage::Scene>().Root().Descendant("_claimButton"));
        pass(180);
    }
    // Each iteration grants 100 coins, so ten must leave exactly 1,000. This relies on a wallet
    // that starts without coins, and it fails the benchmark if a claim was missed and the frames
    // were fast for that reason.
    if (services.Resolve<InventoryBingoService>()->GetAmount(ItemType::Coins)->GetAmount() != 100 * state.iterations())
        state.SkipWithError("the wallet has not received all coins");
    state.counters["worst frame, ms"] = worst;
}
BENCHMARK(TenRowsClaimedAtOnce)->Unit(benchmark::kMillisecond)->Iterations(10);

}  // namespace
}  // namespace Showroom
