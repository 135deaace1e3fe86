#pragma once

#include "stage/scene/transform.h"

namespace stage {

// Makes its object fill the parent, and scales the object so that its content just fits. If there is little content, it
// becomes large. Parts that were drawn for a phone grow on a higher screen.
class FittedScale final : public Component {
public:
    void OnEnable() override { OnLateUpdate(); }
    void OnLateUpdate() override;

private:
    // The size of the content in its own units. Where this is 0, the preferred size of its layout is used.
    Vector2 _contentSize;
    float _minScale = 0;
    float _maxScale = 1;

    STAGE_DESCRIBE(FittedScale, (Component), _contentSize, _minScale, _maxScale)
};

}  // namespace stage
