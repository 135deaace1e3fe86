#include "game/sagas/saga_road_state.h"

#include "framework/core/operations_queue.h"
#include "game/lobby/top_panel.h"
#include "game/sagas/road/saga_main_screen.h"
#include "game/sagas/saga_feature.h"

namespace Engine {

void SagaRoadState::OnStateEnter(ResultCallback onComplete) {
    const auto topPanel = CreateController<TopPanelSagaController>();
    const auto road = CreateController<SagaMainScreenController>();
    OperationsQueue queue;
    queue.Then([road](ResultCallback done) { road->Initialize(std::move(done)); })
        .AndOptional([topPanel](ResultCallback done) { topPanel->Initialize(std::move(done)); })
        .Finally(std::move(onComplete))
        .Run("Enter SagaState");
}

void SagaRoadState::HandleBackButton() { GetFeature<SagaFeature>()->GoToLobbyState({}); }

}  // namespace Engine
