// The player is in a room, from the purchase of cards to the end of the round.
#pragma once

#include <memory>
#include <vector>

#include "framework/engine.h"
#include "framework/states/fsm_state.h"

namespace stage {
class Template;
}

namespace Engine {

class RoomStatesController;
class SagaRoomController;

class RoomState final : public FSMState {
    void OnStateEnter(ResultCallback onComplete) override;
    void OnStateReady(const Result<>& result) override;
    void OnStateExit() override;
    void HandleBackButton() override;

    // What no round can be played without, or waits for. The player learns that it is missing before he pays.
    void AddRoundTemplates(OperationsQueue& queue);

    std::shared_ptr<RoomStatesController> _roomStatesController;
    // Nothing in an ordinary room.
    std::shared_ptr<SagaRoomController> _sagaRoomController;
    std::vector<std::shared_ptr<const stage::Template>> _roundTemplates;
};

}  // namespace Engine
