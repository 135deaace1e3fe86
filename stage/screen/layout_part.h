// Tells layouts how large each child would like to be.
#pragma once

#include "stage/core/event.h"

namespace stage {

class Component;
class Stage;

enum class Axis { Horizontal, Vertical };
inline float Along(Vector2 vector, Axis axis) { return axis == Axis::Horizontal ? vector.x : vector.y; }

// A component that asks for a size. A negative size means that it doesn't ask for any. Widths are final before heights
// are asked for, so a height may depend on the rectangle's current width.
class LayoutPart {
public:
    virtual ~LayoutPart() = default;
    virtual float MinSize(Axis) const { return -1; }
    virtual float PreferredSize(Axis) const { return -1; }
    virtual float FlexibleSize(Axis) const { return -1; }
    // If several components of an object ask for a size, the one with the highest priority decides. If several have
    // that priority, the largest size wins.
    virtual int LayoutPriority() const { return 0; }
};

// The event that tells layouts when a component asks for another size.
class LayoutEvents {
public:
    explicit LayoutEvents(Stage&) {}
    Event<Component&> OnSizeRequestChanged;
};

}  // namespace stage
