#include "stage/widgets/content_frame.h"

#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/scene/object.h"
#include "stage/screen/surface.h"
#include "stage/widgets/layout.h"

namespace stage {

STAGE_REGISTER(ContentFrame);

void ContentFrame::OnEnable() {
    // Create Layouts first, so that it runs before this handler, which needs the size of the content.
    Get<Layouts>();
    _watch = Get<Loop>().At(Phase::Layout).Subscribe([this] { Fit(); });
}

// Returns the largest size that the dialog may have, assuming that the parent covers the screen. Leaves as much room on
// both sides as the wider notch needs, so that the dialog stays in the middle.
Vector2 ContentFrame::Room() const {
    const auto& surface = Get<Surface>();
    const Vector2 screen = surface.Size();
    const Rect safe = surface.SafeArea();
    const auto free = [](float low, float size, float whole) {
        return whole > 0 ? 1 - 2 * std::max(low, whole - low - size) / whole : 1;
    };
    const Vector2 parent = GetObject().Parent()->GetRect()->Size();
    return {parent.x * free(safe.x, safe.width, screen.x) - 2 * _margin,
        parent.y * free(safe.y, safe.height, screen.y) - 2 * _margin};
}

void ContentFrame::Fit() {
    RectTransform* rect = GetRect();
    const Object* parent = GetObject().Parent();
    if (!rect || !parent || !parent->GetRect()) return;
    if (!_ownSize) _ownSize = rect->Size();
    const bool isUpright = Get<Surface>().IsUpright();
    const bool isBelow = _uprightTop > 0 && isUpright;
    Vector2 room = Room();
    const float highest = room.y / 2 + _margin - _uprightTop;
    if (isBelow) room.y += _margin - _uprightTop;
    const auto moveDown = [&](float height) {
        const Vector2 at = rect->AnchoredPosition();
        const float own = _ownY.value_or(at.y);
        const float y = isBelow ? std::min(own, highest - height / 2) : own;
        _ownY = y < own ? std::optional(own) : std::nullopt;
        if (y != at.y) rect->SetAnchoredPosition({at.x, y});
    };
    if (!_content) {
        const Vector2 request = _uprightSize.x > 0 && isUpright
                                    ? _uprightSize
                                    : Vector2{std::max(_ownSize->x, _minSize.x), std::max(_ownSize->y, _minSize.y)};
        const Vector2 size{std::min(request.x, room.x), std::min(request.y, room.y)};
        moveDown(size.y);
        if (size == rect->Size()) return;
        rect->SetSize(size);
        return Get<Layouts>().Rebuild(*rect);
    }
    const Object& content = _content->GetObject();
    const auto fit = [](float request, float min, float max) { return std::min(std::max(request, min), max); };
    const float width = fit(PreferredSizeOf(content, Axis::Horizontal) + _border.x, _minSize.x, room.x);
    if (width != rect->Width()) {
        rect->SetWidth(width);
        // Update the layout of the content: at the new width, its text may wrap differently and change its height.
        Get<Layouts>().Rebuild(*_content);
    }
    const float request = PreferredSizeOf(content, Axis::Vertical);
    const float height = fit(request + _border.y, _minSize.y, room.y);
    moveDown(height);
    // Let a list inside the content shrink before all of the content has to scroll. Content with a ContentSizeFitter
    // keeps its height, so it scrolls immediately.
    const bool isOwnHeight = content.Find<ContentSizeFitter>() != nullptr;
    const float contentHeight =
        isOwnHeight ? _content->Height() : fit(height - _border.y, MinSizeOf(content, Axis::Vertical), request);
    if (height == rect->Height() && contentHeight == _content->Height()) return;
    rect->SetHeight(height);
    _content->SetHeight(contentHeight);
    Get<Layouts>().Rebuild(*rect);
}

}  // namespace stage
