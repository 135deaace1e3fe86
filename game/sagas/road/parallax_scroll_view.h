// A road that the player pulls sideways. What lies behind it moves more slowly, and never ends.
#pragma once

#include <vector>

#include "framework/engine.h"
#include "framework/ui/transitions.h"
#include "stage/widgets/scroll_view.h"

namespace Engine {

class ParallaxScrollView;

// A layer. Its pictures repeat after its own width.
class ParallaxItemView final : public stage::Component {
public:
    // With the road scrolled this far.
    void Follow(float offset);
    float MovementMultiplier() const { return _movementMultiplier; }

private:
    // 1 moves with the road, 0 stands still.
    float _movementMultiplier = 1;

    STAGE_DESCRIBE(ParallaxItemView, (stage::Component), _movementMultiplier)
};

// Turns things as the road moves, such as wheels: by so many degrees for each unit.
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

    // The player can't pull it any further.
    void SetBoundary(float least, float most);
    float LeastOffset() const { return _least; }
    float MostOffset() const { return _most; }
    // Off while the road goes elsewhere by itself.
    bool EnableBoundaries = true;

private:
    void SetContentPosition(stage::Vector2 anchoredPosition) override;
    void MoveLayers();

    std::vector<stage::Ref<ParallaxItemView>> _parallaxItemViews;
    float _least = 0, _most = 0;

    STAGE_DESCRIBE(ParallaxScrollView, (stage::ScrollView), _parallaxItemViews)
};

// For roads that come and go with an animator of their own.
class SagaTrackAnimatorTransition final : public AnimatorTransition {
    STAGE_DESCRIBE(SagaTrackAnimatorTransition, (AnimatorTransition))
};

}  // namespace Engine
