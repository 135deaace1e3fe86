// Shows a free daub, which a bomb, a bonus or a power-up places on a square.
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
        // The start of the flight. If empty, the flight starts at the square itself.
        std::function<stage::Vector3()> From;
        float Delay = 0;
        float DurationFactor = 1;
        // Whether the daub comes from a bomb. The server must then be told about it.
        bool IsBomb = false;
        std::shared_ptr<const stage::Template> Look;
    };
    // Marks the square as daubed in the card's data immediately. The board shows the daub when it has landed. `bonus`
    // is the server's message about this daub, with everything that it triggers.
    void Animate(
        int cardPosition, int squarePosition, std::shared_ptr<const pellavo::SharedBonus> bonus, const Flight& flight);

private:
    void Land(const Target& target, const pellavo::SharedBonus* bonus, bool isBomb);
};

}  // namespace Engine
