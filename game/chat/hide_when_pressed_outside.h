#pragma once

#include "framework/core/base_engine_behaviour.h"
#include "framework/engine.h"
#include "stage/scene/transform.h"

namespace Engine {

// Menus that lie over a running round: a press beside them hides them, and does what it does there.
class HideWhenPressedOutside final : public BaseEngineBehaviour {
    void OnEnable() override;
    void OnUpdate() override;

    // Whatever else belongs to it, such as the button that opens it.
    std::vector<stage::Ref<stage::Object>> _alsoInside;
    std::int64_t _shownInFrame = -1;
    STAGE_DESCRIBE(HideWhenPressedOutside, (BaseEngineBehaviour), _alsoInside)
};

}  // namespace Engine
