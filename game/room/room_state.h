// The state of the game while the player is in a room, from buying cards to the end of the round.
//
// game/room/ shows what game/round/ decides, and has no rules of its own. To handle a tap or an answer, change the
// round's data first, then show the change inside ShowSafely (play/show_safely.h). Tests find squares, cards and
// buttons by their names: "2:47" is the number 47 on card 2, "Bingo 2" its bingo button, "Buy 4" the button that buys
// four cards.
//
// Templates that a round can't do without are listed in AddRoundTemplates, which loads them before the player can pay.
// The ball board, the chat, the winners and the wheel share the panel on the right: each has a tab and a page in
// assets/room/RoomUI.json. Parts with other colours in the light theme have a RoomTint, or a track in
// assets/room/theme-light.json.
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

    // Loads the templates for a round in advance. If an essential one is missing, the room doesn't open: otherwise the
    // player could pay for cards and not play them.
    void AddRoundTemplates(OperationsQueue& queue);

    std::shared_ptr<RoomStatesController> _roomStatesController;
    // Null unless the room belongs to a saga.
    std::shared_ptr<SagaRoomController> _sagaRoomController;
    std::vector<std::shared_ptr<const stage::Template>> _roundTemplates;
};

}  // namespace Engine
