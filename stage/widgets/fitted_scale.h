#pragma once

#include "stage/scene/transform.h"

namespace stage {

// Makes its object fill the parent, and scales the object so that its content just fits. By default, the content only
// shrinks. With a `_maxScale` above 1, it also grows, for example on a tablet.
class FittedScale final : public Component {
public:
    void OnEnable() override { OnLateUpdate(); }
    void OnLateUpdate() override;

private:
    // The size of the content in its own units. If the width or height is 0, the object's preferred width or height is
    // used instead.
    Vector2 _contentSize;
    float _minScale = 0;
    float _maxScale = 1;

    STAGE_DESCRIBE(FittedScale, (Component), _contentSize, _minScale, _maxScale)
};

}  // namespace stage
