// Small games that are played on the squares of a card. So far there are none.
#pragma once

#include "framework/core/base_feature.h"

namespace Engine {

class SquareMinigameFeature final : public BaseFeature {
public:
    // Nobody leaves the room meanwhile.
    bool IsMinigameWorking() const { return false; }
};

}  // namespace Engine
