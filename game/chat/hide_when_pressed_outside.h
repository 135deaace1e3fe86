#pragma once

#include "framework/core/base_engine_behaviour.h"
#include "framework/engine.h"
#include "stage/scene/transform.h"

namespace Engine {

// Hides a menu when the player presses anywhere else. The press still has its usual effect, so that a running round
// isn't interrupted.
class HideWhenPressedOutside final : public BaseEngineBehaviour {
    void OnEnable() override;
    void OnUpdate() override;

    // Objects that count as parts of the menu, such as the button that opens it.
    std::vector<stage::Ref<stage::Object>> _alsoInside;
    std::int64_t _shownInFrame = -1;
    STAGE_DESCRIBE(HideWhenPressedOutside, (BaseEngineBehaviour), _alsoInside)
};

}  // namespace Engine
