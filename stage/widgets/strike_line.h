#pragma once

#include "stage/scene/transform.h"

namespace stage {

// A line through the text of its parent, as long as what stands there and a little more.
class StrikeLine final : public Component {
public:
    void OnEnable() override { OnLateUpdate(); }
    void OnLateUpdate() override;

private:
    // Units, at both ends.
    float _overhang = 7;

    STAGE_DESCRIBE(StrikeLine, (Component), _overhang)
};

}  // namespace stage
