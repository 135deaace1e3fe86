// The player is in a room, from the purchase of cards to the end of the round.
//
// This folder shows what game/round/ says, and decides nothing. Whoever handles a tap or an answer changes the round's
// data first, then shows it inside ShowSafely (play/picture_guard.h). Squares, cards and buttons are named after what
// they are: "2:47", "Bingo 2", "Buy 4".
//
// A file without which nobody could play is named in AddRoundTemplates, and loaded before the player can pay. Ball
// board, chat, ranks and wheel share the panel at the right: a tab and a page for each, in assets/room/RoomUI.json.
// What has other colours in bright rooms has a RoomTint, or a track in assets/room/theme-light.json.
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
