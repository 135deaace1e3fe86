#pragma once

#include "stage/scene/transform.h"

namespace stage {

// Shows an object, such as a side panel, only if there is enough space: this component's own rectangle has to be tall
// enough, as on a tablet.
class ShowIfSpace final : public Component {
public:
    void OnEnable() override { OnLateUpdate(); }
    void OnLateUpdate() override;

private:
    // The object is shown if the rectangle is at least this high.
    float _height = 0;
    Ref<Object> _shown;

    STAGE_DESCRIBE(ShowIfSpace, (Component), _height, _shown)
};

}  // namespace stage
