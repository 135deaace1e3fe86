// Keeps an object beside another one.
#pragma once

#include "stage/scene/transform.h"

namespace stage {

// A component that keeps its object at a fixed offset from another object, the source. Moves the object in each frame,
// after the animations.
class PositionConstraint final : public Component {
public:
    const Ref<Transform>& Source() const { return _source; }
    void SetSource(Ref<Transform> source) { _source = std::move(source); }
    // The offset from the source, in the space of the parent.
    Vector3 Offset() const { return _offset; }
    void SetOffset(Vector3 offset) { _offset = offset; }

    void OnLateUpdate() override;

private:
    Ref<Transform> _source;
    Vector3 _offset;

    STAGE_DESCRIBE(PositionConstraint, (Component), _source, _offset)
};

}  // namespace stage
