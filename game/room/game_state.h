// One round on the screen: makes everything that takes part in it, and ends it.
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
    // A round is left by its own button, which asks first.
    void HandleBackButton() override {}

private:
    void OnInitialize(ResultCallback operationComplete) override;
    void OnDispose() override;

    void FollowEndOfRound();
    void AddViewControllers(OperationsQueue& queue);
    void AddRoundControllers(OperationsQueue& queue);
    void OnReady(const Result<>& result, const ResultCallback& operationComplete);
    void EndGame();
    // This round stays until the next screen has come, which may be that of another room.
    bool IsStillHere() const;
    void Emit(EventName event, EventCategory category) const;

    // They belong to the application's state, where all controllers of a round find each other.
    template <class T>
    std::shared_ptr<T> CreateInRoom();
    // Those that come and go with a motion.
    template <class StartTransition>
    void ForEachShown(StartTransition start) const;

    std::shared_ptr<const RoomData> _played;
    std::shared_ptr<BoardController> _boardController;
    std::shared_ptr<BallsLineController> _ballsLineController;
    std::shared_ptr<PowerUpStandardController> _powerUpStandardController;
    std::shared_ptr<RoundAnimController> _roundAnimController;
};

}  // namespace Engine
