// Two small helpers of the second bottom bar's template.
#pragma once

#include "framework/core/mono_service.h"
#include "framework/engine.h"
#include "framework/ui/view.h"
#include "stage/screen/canvas.h"

namespace Engine {

// Places its children at equal distances, and squeezes the row when there is no room for it.
class HorizontalCustomLayout final : public BaseEngineBehaviour {
public:
    enum class AnchorType { Left, Center, Right };

    void OnEnable() override { Arrange(); }
    void OnRectResized() override { Arrange(); }
    void OnChildrenChanged() override { Arrange(); }

private:
    void Arrange();

    float _cellWidth = 0;
    float _spacing = 0;
    AnchorType _anchorType = AnchorType::Left;

    STAGE_DESCRIBE(HorizontalCustomLayout, (BaseEngineBehaviour), _cellWidth, _spacing, _anchorType)
    BOOST_DESCRIBE_NESTED_ENUM(AnchorType, Left, Center, Right)
};

// A label that appears while something scrolls to the right, past a certain place.
class LobbyBottomBonusLabelTrackerView final : public BaseView<> {
public:
    void OnEnable() override;
    void OnDisable() override { _updates.End(); }

private:
    void Track();

    stage::Ref<stage::Transform> _target, _tracker;
    // In the world: there it is seen in full.
    float _distance = 1;
    stage::Ref<stage::CanvasGroup> _canvasGroup;
    stage::Subscription _updates;

    STAGE_DESCRIBE(LobbyBottomBonusLabelTrackerView, (BaseView<>), _target, _tracker, _distance, _canvasGroup)
};

}  // namespace Engine
