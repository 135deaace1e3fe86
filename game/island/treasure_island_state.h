// The player is on the island, until he goes back to his room or the lobby.
#pragma once

#include <memory>

#include "framework/engine.h"
#include "framework/states/fsm_state.h"

namespace Engine {

class TreasureIslandGameplayLobbyController;

class TreasureIslandState final : public FSMState {
    void OnStateEnter(ResultCallback onComplete) override;
    void OnStateExit() override { _treasureIslandLobbyController.reset(); }
    void HandleBackButton() override;

    std::shared_ptr<TreasureIslandGameplayLobbyController> _treasureIslandLobbyController;
};

}  // namespace Engine
