// The properties of screens that clips can animate.

#include "stage/motion/animated_property.h"
#include "stage/scene/transform.h"
#include "stage/screen/canvas.h"
#include "stage/screen/image.h"

namespace stage {

namespace {

// Define the property of groups first. If an object has both a group and a graphic, clips then animate the group, so
// that everything below it fades too.
const AnimatedProperty groupAlpha("alpha", &CanvasGroup::SetAlpha);
const AnimatedProperty alpha("alpha", &Graphic::SetAlpha);
const AnimatedProperty color("color", &Graphic::SetColor);
const AnimatedProperty fill("fill", &Image::SetFillAmount);
const AnimatedProperty sprite("sprite", &Image::SetSprite);
// Moves a rectangle that fills its parent, in multiples of the parent's size: [0, 1] is just above it.
const AnimatedProperty shift(
    "shift", +[](RectTransform& rect, Vector2 way) {
        rect.SetAnchors(way, way + Vector2{1, 1});
    });

}  // namespace

}  // namespace stage
