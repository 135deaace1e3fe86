// A road that the player scrolls sideways. The layers behind it move more slowly, and repeat without end.
#pragma once

#include <vector>

#include "framework/engine.h"
#include "framework/ui/transitions.h"
#include "stage/widgets/scroll_view.h"

namespace Engine {

class ParallaxScrollView;

// A layer of the landscape. It contains its picture several times, side by side. The width of the layer must be the
// width of one picture.
class ParallaxItemView final : public stage::Component {
public:
    // Moves the layer to where it belongs when the road is scrolled by `offset`.
    void Follow(float offset);
    float MovementMultiplier() const { return _movementMultiplier; }

private:
    // The speed of the layer: with 1 it moves like the road, with 0 it stands still.
    float _movementMultiplier = 1;

    STAGE_DESCRIBE(ParallaxItemView, (stage::Component), _movementMultiplier)
};

// Turns objects such as wheels while the road scrolls: by MovementMultiplier degrees for each unit that it scrolls.
class TransporterView final : public stage::Component {
public:
    void OnLateUpdate() override;

private:
    stage::Ref<ParallaxScrollView> _scrollRect;
    std::vector<stage::Ref<ParallaxItemView>> _parallaxItemViews;

    STAGE_DESCRIBE(TransporterView, (stage::Component), _scrollRect, _parallaxItemViews)
};

class ParallaxScrollView final : public stage::ScrollView {
public:
    // How far the road is scrolled.
    float Offset() const { return -Content()->AnchoredPosition().x; }
    void SetOffset(float offset);

    // The player can't scroll beyond these offsets.
    void SetBoundary(float least, float most);
    float LeastOffset() const { return _least; }
    float MostOffset() const { return _most; }
    // Whether the limits from SetBoundary apply. False while the road scrolls by itself.
    bool EnableBoundaries = true;

private:
    void SetContentPosition(stage::Vector2 anchoredPosition) override;
    void MoveLayers();

    std::vector<stage::Ref<ParallaxItemView>> _parallaxItemViews;
    float _least = 0, _most = 0;

    STAGE_DESCRIBE(ParallaxScrollView, (stage::ScrollView), _parallaxItemViews)
};

// The transition of a road. Adds nothing to AnimatorTransition, but templates use this name.
class SagaTrackAnimatorTransition final : public AnimatorTransition {
    STAGE_DESCRIBE(SagaTrackAnimatorTransition, (AnimatorTransition))
};

}  // namespace Engine
