#pragma once

#include <string>

#include "game/room/empty_controller.h"

namespace stage {
class RectTransform;
}

namespace Engine {

// A collected bonus flies off its square.
class BonusDisappearController final : public EmptyController {
public:
    void SetDefaultAssetName(const std::string&) {}
    void Animate(int /*card*/, const stage::RectTransform& /*from*/, int /*count*/) {}
};

}  // namespace Engine
