// A square is daubed for free: by a bomb, a bonus or a power-up.
#pragma once

#include <functional>
#include <memory>

#include "game/room/effects/room_game_animation.h"

namespace pellavo {
class SharedBonus;
}

namespace Engine {

class DaubBonusAppearController final : public RoomGameAnimationController {
public:
    struct Flight {
        // From the square itself, unless somebody says where.
        std::function<stage::Vector3()> From;
        float Delay = 0;
        float Speed = 1;
        // The server doesn't know of this daub yet.
        bool IsBomb = false;
        std::shared_ptr<const stage::Template> Look;
    };
    // The square's data are marked now, and the board counts it when it lands. `bonus`: what the server says follows.
    void Animate(
        int cardPosition, int squarePosition, std::shared_ptr<const pellavo::SharedBonus> bonus, const Flight& flight);

private:
    void Land(const Target& target, const pellavo::SharedBonus* bonus, bool isBomb);
};

}  // namespace Engine
