// A bonus arrives on its square: coins, a bomb, a star that wins at once.
#pragma once

#include "game/room/effects/room_game_animation.h"

namespace Engine {

class BonusAppearController final : public RoomGameAnimationController {
public:
    struct Flight {
        std::function<stage::Vector3()> From;
        float Delay = 0;
        float Speed = 1;
        bool IsSilent = false;
    };
    // The bonus is in the square's data already, and counts if the square is daubed meanwhile.
    void Animate(int cardPosition, int squarePosition, const Flight& flight);

private:
    void Land(const Target& target);
};

}  // namespace Engine
