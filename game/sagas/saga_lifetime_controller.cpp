/*
 * Listens for state changes of sagas and goes to the lobby if the current one is no longer open to
 * this player.
 */
#include "game/sagas/saga_lifetime_controller.h"

#include "game/sagas/saga_feature.h"

namespace Engine {

void SagaLifetimeController::OnInitialize(ResultCallback operationComplete) {
    const auto sagas = GetFeature<SagaFeature>();
    Keep(sagas->OnSagaStateChanged.Subscribe([sagas](const GameContentSaga& saga) {
        if (&saga == sagas->CurrentSaga() && !sagas->IsOpen(saga)) sagas->GoToLobbyState({});
    }));
    operationComplete({});
}

}  // namespace Engine
