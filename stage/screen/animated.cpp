// What clips can move on a screen.

#include "stage/motion/animated_property.h"
#include "stage/screen/canvas.h"
#include "stage/screen/image.h"

namespace stage {

namespace {

// A group comes first: it fades all that is below.
const AnimatedProperty groupAlpha("alpha", &CanvasGroup::SetAlpha);
const AnimatedProperty alpha("alpha", &Graphic::SetAlpha);
const AnimatedProperty color("color", &Graphic::SetColor);
const AnimatedProperty fill("fill", &Image::SetFillAmount);
const AnimatedProperty sprite("sprite", &Image::SetSprite);

}  // namespace

}  // namespace stage
