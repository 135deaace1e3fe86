/*
 * Enters the island by creating controllers for its lobby and top panel and initializing both
 * through a queue, which takes onComplete as its last step. Without a config the state fails at
 * once, before any controller is created.
 */
#include "game/island/treasure_island_state.h"

#include "framework/core/operations_queue.h"
#include "game/island/island_lobby.h"
#include "game/island/treasure_island_assets.h"
#include "game/island/treasure_island_feature.h"
#include "game/lobby/top_panel.h"

namespace Engine {

void TreasureIslandState::OnStateEnter(ResultCallback onComplete) {
    const auto* const config = GetFeature<TreasureIslandFeature>()->TryGetTreasureIslandConfig();
    if (!config) return onComplete(Result<>::Failure("the treasure island has ended, or its config is not loaded"));
    const auto island = CreateController<TreasureIslandGameplayLobbyController>();
    // The prefab's name comes from the event's config, and must be set before the queue
    // initializes the controller.
    island->SetDefaultAssetName(config->GameplayLobbyPrefabName);
    const auto topPanel = CreateController<TopPanelTreasureIslandController>();
    OperationsQueue queue;
    queue.EnableLogs();
    queue.Then([island](ResultCallback done) { island->Initialize(std::move(done)); })
        .AndOptional([topPanel](ResultCallback done) { topPanel->Initialize(std::move(done)); })
        .Finally(std::move(onComplete))
        .Run("Treasure Island state");
}

}  // namespace Engine
