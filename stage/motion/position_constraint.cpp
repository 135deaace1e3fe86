/*
 * Each late update moves the object to its source's position, converted to the parent's space if
 * there is one, plus the offset.
 */
#include "stage/motion/position_constraint.h"

#include "stage/scene/object.h"

namespace stage {

STAGE_REGISTER(PositionConstraint);

void PositionConstraint::OnLateUpdate() {
    if (!_source) return;
    const Object* parent = GetObject().Parent();
    const Vector3 place = _source->Position();
    GetTransform().SetLocalPosition((parent ? parent->GetTransform().PointToLocal(place) : place) + _offset);
}

}  // namespace stage
