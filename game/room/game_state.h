// One round on the screen: creates everything that takes part in it, and ends it.
#pragma once

#include <memory>

#include "game/room/room_states_controller.h"

namespace Foundation {
enum class EventCategory;
}

namespace Engine {

class BallsLineController;
class BoardController;
class PowerUpStandardController;
class RoundAnimController;
enum class EventName;

class GameState final : public IRoomStateController {
public:
    // Does nothing: a round has its own button for leaving, which asks the player to confirm.
    void HandleBackButton() override {}

private:
    void OnInitialize(ResultCallback operationComplete) override;
    void OnDispose() override;

    void FollowEndOfRound();
    void AddViewControllers(OperationsQueue& queue);
    void AddRoundControllers(OperationsQueue& queue);
    void OnReady(const Result<>& result, const ResultCallback& operationComplete);
    void EndGame();
    // Whether the player is still in the room of this round. This object lives until the next screen is ready, which
    // may belong to another room.
    bool IsStillHere() const;
    void Emit(EventName event, EventCategory category) const;

    // Creates a controller that FindInRoom can find.
    template <class T>
    std::shared_ptr<T> CreateInRoom();
    // Calls `start` for all controllers that appear and disappear with a transition.
    template <class StartTransition>
    void ForEachShown(StartTransition start) const;

    std::shared_ptr<const RoomData> _played;
    std::shared_ptr<BoardController> _boardController;
    std::shared_ptr<BallsLineController> _ballsLineController;
    std::shared_ptr<PowerUpStandardController> _powerUpStandardController;
    std::shared_ptr<RoundAnimController> _roundAnimController;
};

}  // namespace Engine
