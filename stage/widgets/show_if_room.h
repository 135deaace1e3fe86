#pragma once

#include "stage/scene/transform.h"

namespace stage {

// Shows something only while its own rectangle is high enough, as a side panel on a tablet is.
class ShowIfRoom final : public Component {
public:
    void OnEnable() override { OnLateUpdate(); }
    void OnLateUpdate() override;

private:
    // Units.
    float _height = 0;
    Ref<Object> _shown;

    STAGE_DESCRIBE(ShowIfRoom, (Component), _height, _shown)
};

}  // namespace stage
