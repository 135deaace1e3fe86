// Keeps an object beside another one.
#pragma once

#include "stage/scene/transform.h"

namespace stage {

// Follows for as long as it is enabled, after the animations of each frame.
class PositionConstraint final : public Component {
public:
    const Ref<Transform>& Source() const { return _source; }
    void SetSource(Ref<Transform> source) { _source = std::move(source); }
    // In the space of the parent, as anchored positions are.
    Vector3 Offset() const { return _offset; }
    void SetOffset(Vector3 offset) { _offset = offset; }

    void OnLateUpdate() override;

private:
    Ref<Transform> _source;
    Vector3 _offset;

    STAGE_DESCRIBE(PositionConstraint, (Component), _source, _offset)
};

}  // namespace stage
