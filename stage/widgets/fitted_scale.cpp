/*
 * Turns the parent's size and the content's size into one scale, and spreads the anchors by its
 * inverse so that the scaled object still covers the parent.
 */
#include "stage/widgets/fitted_scale.h"

#include <algorithm>

#include "stage/scene/object.h"
#include "stage/widgets/layout.h"

namespace stage {

STAGE_REGISTER(FittedScale);

void FittedScale::OnLateUpdate() {
    RectTransform* const rect = GetObject().GetRect();
    const Object* const parent = GetObject().Parent();
    if (!rect || !parent || !parent->GetRect()) return;
    const auto fit = [&](float room, float need, Axis axis) {
        if (need <= 0) need = PreferredSizeOf(GetObject(), axis);
        return need > 0 ? room / need : _maxScale;
    };
    const Vector2 room = parent->GetRect()->Size();
    const float scale = std::max(_minScale, std::min({_maxScale, fit(room.x, _contentSize.x, Axis::Horizontal),
                                                fit(room.y, _contentSize.y, Axis::Vertical)}));
    if (scale <= 0 || scale == rect->LocalScale().x) return;
    // At scale 0.5, half is 1 and the anchors run from -0.5 to 1.5: twice the parent, which the
    // scale halves again.
    const Vector2 middle{0.5f, 0.5f}, half = middle * (1 / scale);
    rect->SetAnchors(middle - half, middle + half);
    rect->SetLocalScale({scale, scale, 1});
}

}  // namespace stage
