// A square is daubed for free: by a bomb, a bonus or a power-up.
#pragma once

#include <memory>
#include <string>

#include "game/room/empty_controller.h"

namespace pellavo {
class SharedBonus;
}

namespace Engine {

class DaubBonusAppearController final : public EmptyController {
public:
    void SetDefaultAssetName(const std::string&) {}

    // After the delay, in seconds. `bomb`: the server doesn't know of it yet.
    void Animate(int cardPosition, int squarePosition, std::shared_ptr<const pellavo::SharedBonus> bonus, float delay,
                 bool bomb);

private:
    void Land(int cardPosition, int squarePosition, const pellavo::SharedBonus* bonus, bool bomb);
};

}  // namespace Engine
