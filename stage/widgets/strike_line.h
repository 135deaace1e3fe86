#pragma once

#include "stage/scene/transform.h"

namespace stage {

// A line that strikes through the text of its parent, and is a little longer than the text.
class StrikeLine final : public Component {
public:
    void OnEnable() override { OnLateUpdate(); }
    void OnLateUpdate() override;

private:
    // How far the line extends beyond each end of the text, in units.
    float _overhang = 7;

    STAGE_DESCRIBE(StrikeLine, (Component), _overhang)
};

}  // namespace stage
