#pragma once

#include "stage/scene/transform.h"

namespace stage {

// A component that shows an object, such as a side panel, only if there is enough space: its own rectangle has to be
// high enough, as on a tablet.
class ShowIfSpace final : public Component {
public:
    void OnEnable() override { OnLateUpdate(); }
    void OnLateUpdate() override;

private:
    // The height from which on the object is shown.
    float _height = 0;
    Ref<Object> _shown;

    STAGE_DESCRIBE(ShowIfSpace, (Component), _height, _shown)
};

}  // namespace stage
