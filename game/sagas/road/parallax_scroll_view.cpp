#include "game/sagas/road/parallax_scroll_view.h"

#include <algorithm>
#include <cmath>

namespace Engine {

STAGE_REGISTER(ParallaxItemView);
STAGE_REGISTER(ParallaxScrollView);
STAGE_REGISTER(TransporterView);
STAGE_REGISTER(SagaTrackAnimatorTransition);

void ParallaxItemView::Follow(float offset) {
    const float width = GetRect()->Width();
    const float moved = std::fmod(offset * _movementMultiplier, width);
    // Jump back when the layer has moved by its own width. The player doesn't see the jump, because the picture
    // repeats.
    GetRect()->SetAnchoredPosition({moved < 0 ? -moved - width : -moved, GetRect()->AnchoredPosition().y});
}

void TransporterView::OnLateUpdate() {
    for (const auto& item : _parallaxItemViews) {
        const float degrees = std::fmod(-_scrollRect->Offset() * item->MovementMultiplier(), 360);
        item->GetTransform().SetLocalRotation({0, 0, degrees < 0 ? degrees + 360 : degrees});
    }
}

void ParallaxScrollView::SetOffset(float offset) {
    Content()->SetAnchoredPosition({-offset, Content()->AnchoredPosition().y});
    MoveLayers();
}

void ParallaxScrollView::SetBoundary(float least, float most) {
    _least = least;
    // A road that is narrower than the screen can't be scrolled.
    _most = std::max(least, most);
}

void ParallaxScrollView::SetContentPosition(stage::Vector2 anchoredPosition) {
    if (EnableBoundaries) {
        const float x = std::clamp(anchoredPosition.x, -_most, -_least);
        if (x != anchoredPosition.x) SetVelocity({});
        anchoredPosition.x = x;
    }
    ScrollView::SetContentPosition(anchoredPosition);
    MoveLayers();
}

void ParallaxScrollView::MoveLayers() {
    for (const auto& layer : _parallaxItemViews) layer->Follow(Offset());
}

}  // namespace Engine
