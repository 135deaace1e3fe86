/*
 * Spreads a row of children evenly from an anchor, and fades a label by how far one transform lies
 * to the right of another.
 */
#include "game/lobby/bottom_bar_layout.h"

#include "stage/core/stage.h"

namespace Engine {

STAGE_REGISTER(HorizontalCustomLayout);
STAGE_REGISTER(LobbyBottomBonusLabelTrackerView);

void HorizontalCustomLayout::Arrange() {
    const std::size_t count = GetObject().ChildCount();
    if (!GetRect() || count == 0) return;
    // There is one gap fewer than cells: three cells of 100 with gaps of 20 take 340. In a width
    // of 170 the scale is 0.5, and centred cells land at -60, 0 and 60. Only positions are scaled,
    // so squeezed cells may overlap.
    const float total = (_cellWidth + _spacing) * static_cast<float>(count) - _spacing;
    const float width = GetRect()->Width();
    const float scale = width < total ? width / total : 1;
    // The part of the row that lies left of its anchor.
    const float before = _anchorType == AnchorType::Left ? 0 : _anchorType == AnchorType::Center ? 0.5f : 1;
    const float first = _cellWidth / 2 - before * total;
    for (std::size_t i = 0; i < count; ++i) {
        stage::RectTransform* cell = GetObject().Child(i)->GetRect();
        if (!cell) continue;
        const float x = scale * (first + (_cellWidth + _spacing) * static_cast<float>(i));
        cell->SetAnchoredPosition({x, cell->AnchoredPosition().y});
    }
}

void LobbyBottomBonusLabelTrackerView::OnEnable() {
    // Sets the alpha at once instead of waiting for the first slow update.
    Track();
    _updates = GetMonoService()->OnSlowUpdate.Subscribe([this](double) { Track(); });
}

void LobbyBottomBonusLabelTrackerView::Track() {
    const float passed = _target->Position().x - _tracker->Position().x;
    _canvasGroup->SetAlpha(passed > 0 ? std::min(passed / _distance, 1.0f) : 0);
}

}  // namespace Engine
