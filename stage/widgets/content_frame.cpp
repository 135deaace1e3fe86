#include "stage/widgets/content_frame.h"

#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/scene/object.h"
#include "stage/widgets/layout.h"

namespace stage {

STAGE_REGISTER(ContentFrame);

void ContentFrame::OnEnable() {
    // Comes after the layouts, when the content knows its size.
    Get<Layouts>();
    _watch = Get<Loop>().At(Phase::Layout).Subscribe([this] { Fit(); });
}

void ContentFrame::Fit() {
    RectTransform* rect = GetRect();
    const Object* parent = GetObject().Parent();
    if (!_content || !rect || !parent || !parent->GetRect()) return;
    const Vector2 room = parent->GetRect()->Size() - Vector2{2, 2} * _margin;
    const Object& content = _content->GetObject();
    const auto fit = [](float wish, float min, float max) { return std::min(std::max(wish, min), max); };
    const float width = fit(PreferredSizeOf(content, Axis::Horizontal) + _border.x, _minSize.x, room.x);
    if (width != rect->Width()) {
        rect->SetWidth(width);
        // Lines break anew, which changes the height.
        Get<Layouts>().Rebuild(*_content);
    }
    const float height = fit(PreferredSizeOf(content, Axis::Vertical) + _border.y, _minSize.y, room.y);
    if (height == rect->Height()) return;
    rect->SetHeight(height);
    Get<Layouts>().Rebuild(*rect);
}

}  // namespace stage
