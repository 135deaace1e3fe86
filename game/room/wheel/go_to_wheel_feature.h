// Takes the player to one of a room's two wheels of fortune. If they aren't in a room, they join one first.
#pragma once

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/engine.h"

namespace Engine {

class GoToWheelFeature final : public BaseFeature {
public:
    // Call this when the room is ready. Opens the wheel if the player has joined the room to spin it.
    void CheckIfActionButtonGoToWheelOfFortune();

private:
    enum class Destination { None, Low, High };

    void Initialize() override;
    void GoToWheel(Destination wheel, const ResultCallback& onComplete);
    void JoinRoom(int roomId, const ResultCallback& onComplete);
    // Returns the last room that the player was in. If there is none, or if it belongs to a saga, returns a room that
    // the player can open: if possible, one with souvenirs that they haven't found.
    Result<int> ChooseRoom() const;

    Destination _destination = Destination::None;
};

}  // namespace Engine
