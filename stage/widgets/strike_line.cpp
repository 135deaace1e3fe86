/*
 * Fits the width of a rectangle to its parent's text in each late update.
 */
#include "stage/widgets/strike_line.h"

#include <algorithm>

#include "stage/scene/object.h"
#include "stage/screen/text.h"

namespace stage {

STAGE_REGISTER(StrikeLine);

void StrikeLine::OnLateUpdate() {
    const Object* const parent = GetObject().Parent();
    const auto* const text = parent ? parent->Find<Text>() : nullptr;
    if (!text || !GetRect()) return;
    const float length = std::min(text->PreferredWidth(), text->GetRect()->Width()) + 2 * _overhang;
    // The scale also stretches the line, so divide by it: at 0.5, a length of 100 needs a width of
    // 200.
    const float width = length / GetTransform().LocalScale().x;
    if (GetRect()->Width() != width) GetRect()->SetSize({width, GetRect()->Height()});
}

}  // namespace stage
