#pragma once

#include "stage/scene/transform.h"

namespace stage {

// Fills its parent at the scale at which it needs all of it: few things are shown large, and on a higher screen a part
// that was drawn for a phone grows.
class FittedScale final : public Component {
public:
    void OnEnable() override { OnLateUpdate(); }
    void OnLateUpdate() override;

private:
    // What it needs, in its own units. Where this is 0, what its layout wishes for.
    Vector2 _need;
    float _smallest = 0;
    float _largest = 1;

    STAGE_DESCRIBE(FittedScale, (Component), _need, _smallest, _largest)
};

}  // namespace stage
