#include "framework/ui/layout/screen_shape.h"

#include "stage/core/stage.h"
#include "stage/scene/transform.h"
#include "stage/screen/surface.h"

namespace Foundation {

STAGE_REGISTER(VerticalCustomLayout);
STAGE_REGISTER(AspectRatioLeftPadding);
STAGE_REGISTER(AspectRatioScaler);

void VerticalCustomLayout::Arrange() {
    const stage::Object& object = GetObject();
    const auto count = static_cast<float>(object.ChildCount());
    const float total = _cellHeight * count + _spacing * (count - 1), height = GetRect()->Height();
    const float scale = height < total ? height / total : 1;
    const float above[] = {0, total / 2, total};
    const float start = _cellHeight / 2 - above[static_cast<std::size_t>(_anchorType)];
    for (std::size_t i = 0; i < object.ChildCount(); ++i) {
        stage::RectTransform* child = object.Child(i)->GetRect();
        if (!child) continue;
        const float y = scale * (start + (_cellHeight + _spacing) * static_cast<float>(i));
        child->SetAnchoredPosition({child->AnchoredPosition().x, _topToBottomOrder ? -y : y});
        const float width = GetRect()->Width();
        if (_scaleChildren && child->Width() > 0) child->SetSize({width, width * child->Height() / child->Width()});
    }
}

void AspectRatioModifier::UpdatedDimensions() {
    const stage::Rect safeArea = stage::Get<stage::Surface>().SafeArea();
    const float square = _squareRatio.x / _squareRatio.y, wide = _wideRatio.x / _wideRatio.y;
    if (safeArea.height <= 0 || wide <= square) return;
    const float ratio = std::clamp(safeArea.width / safeArea.height, square, wide);
    UpdateValue(Multiplier * stage::Lerp(_squareValue, _wideValue, (ratio - square) / (wide - square)));
}

void AspectRatioLeftPadding::SetIsActive(bool isActive) {
    _isActive = isActive;
    if (isActive) UpdatedDimensions();
    else SetPadding(static_cast<float>(_defaultValue));
}

void AspectRatioLeftPadding::UpdateValue(float value) {
    if (_isActive) SetPadding(std::trunc(value));
}

void AspectRatioLeftPadding::SetPadding(float left) {
    if (!_target) return;
    stage::Padding padding = _target->GetPadding();
    padding.Left = left;
    _target->SetPadding(padding);
}

void AspectRatioScaler::UpdateValue(float value) {
    if (_target) _target->SetLocalScale({value, value, value});
}

}  // namespace Foundation
