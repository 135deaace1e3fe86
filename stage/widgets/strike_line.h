#pragma once

#include "stage/scene/transform.h"

namespace stage {

// A line that strikes through the text of its parent, and is a little longer than the text.
class StrikeLine final : public Component {
public:
    void OnEnable() override { OnLateUpdate(); }
    void OnLateUpdate() override;

private:
    // Units by which the line is longer than the text, at each end.
    float _overhang = 7;

    STAGE_DESCRIBE(StrikeLine, (Component), _overhang)
};

}  // namespace stage
