// Shows how a bonus arrives on its square: coins, a bomb, or a star that wins immediately.
#pragma once

#include "game/room/effects/room_game_animation.h"

namespace Engine {

class BonusAppearController final : public RoomGameAnimationController {
public:
    struct Flight {
        std::function<stage::Vector3()> From;
        float Delay = 0;
        float DurationFactor = 1;
        bool IsSilent = false;
    };
    // Shows a bonus flying to its square. The bonus must already be in the square's data: it counts even if the square
    // is daubed during the flight.
    void Animate(int cardPosition, int squarePosition, const Flight& flight);

private:
    void Land(const Target& target);
};

}  // namespace Engine
