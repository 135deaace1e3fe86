// What layouts ask their children: how large would you like to be?
#pragma once

#include "stage/core/event.h"

namespace stage {

class Component;
class Stage;

enum class Axis { Horizontal, Vertical };
inline float Along(Vector2 vector, Axis axis) { return axis == Axis::Horizontal ? vector.x : vector.y; }

// Implemented by components. Negative means: no opinion. Widths are settled before heights are asked for, so a height
// may depend on the rectangle's current width.
class LayoutPart {
public:
    virtual ~LayoutPart() = default;
    virtual float MinSize(Axis) const { return -1; }
    virtual float PreferredSize(Axis) const { return -1; }
    virtual float FlexibleSize(Axis) const { return -1; }
    // Of several on one object the highest is heard; among equals, the largest wish.
    virtual int LayoutPriority() const { return 0; }
};

// Layouts hear here that a component's wish has changed.
class LayoutNews {
public:
    explicit LayoutNews(Stage&) {}
    Event<Component&> OnWishChanged;
};

}  // namespace stage
