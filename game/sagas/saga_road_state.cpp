/*
 * Enters the road by creating three controllers and queuing their initialization, with the check
 * for the saga's end as the last step.
 */
#include "game/sagas/saga_road_state.h"

#include "framework/core/operations_queue.h"
#include "game/lobby/top_panel.h"
#include "game/sagas/road/saga_main_screen.h"
#include "game/sagas/saga_lifetime_controller.h"

namespace Engine {

void SagaRoadState::OnStateEnter(ResultCallback onComplete) {
    const auto topPanel = CreateController<TopPanelController>();
    const auto road = CreateController<SagaMainScreenController>();
    const auto lifetime = CreateController<SagaLifetimeController>();
    OperationsQueue queue;
    // The lifetime controller may send the player to the lobby once it listens, so it is
    // initialized after the road itself.
    queue.Then([road](ResultCallback done) { road->Initialize(std::move(done)); })
        .AndOptional([topPanel](ResultCallback done) { topPanel->Initialize(std::move(done)); })
        .Then([lifetime](ResultCallback done) { lifetime->Initialize(std::move(done)); })
        .Finally(std::move(onComplete))
        .Run("Enter SagaState");
}

}  // namespace Engine
