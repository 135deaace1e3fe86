// Rows and columns that move closer together if there is little space, and values that depend on the shape of the
// screen.
#pragma once

#include "framework/core/base_engine_behaviour.h"
#include "stage/widgets/layout.h"

namespace Foundation {

// Stacks rows of the same height. If there isn't enough space, the rows move closer together.
class VerticalCustomLayout final : public BaseEngineBehaviour {
public:
    enum class AnchorType { Bottom, Center, Top };

    float CellHeight() const { return _cellHeight; }
    float Spacing() const { return _spacing; }

    void OnEnable() override { Arrange(); }
    void OnChildrenChanged() override { Arrange(); }
    void OnRectResized() override { Arrange(); }

private:
    void Arrange();

    float _cellHeight = 100;
    float _spacing = 0;
    AnchorType _anchorType = AnchorType::Bottom;
    // Makes the children as wide as the stack, and keeps their proportions.
    bool _scaleChildren = false;
    bool _topToBottomOrder = false;

    STAGE_DESCRIBE(VerticalCustomLayout, (BaseEngineBehaviour), _cellHeight, _spacing, _anchorType, _scaleChildren,
        _topToBottomOrder)
    BOOST_DESCRIBE_NESTED_ENUM(AnchorType, Bottom, Center, Top)
};

// Puts columns of the same width side by side. If there isn't enough space, the columns move closer together.
class HorizontalCustomLayout final : public BaseEngineBehaviour {
public:
    enum class AnchorType { Left, Center, Right };

    void OnEnable() override { Arrange(); }
    void OnChildrenChanged() override { Arrange(); }
    void OnRectResized() override { Arrange(); }

private:
    void Arrange();

    float _cellWidth = 0;
    float _spacing = 0;
    AnchorType _anchorType = AnchorType::Left;

    STAGE_DESCRIBE(HorizontalCustomLayout, (BaseEngineBehaviour), _cellWidth, _spacing, _anchorType)
    BOOST_DESCRIBE_NESTED_ENUM(AnchorType, Left, Center, Right)
};

// Sets a value according to the shape of the screen: between `_squareValue` for square screens and `_wideValue` for
// wide ones.
class AspectRatioModifier : public BaseEngineBehaviour {
public:
    void UpdatedDimensions();

    void OnEnable() override { UpdatedDimensions(); }
    void OnRectResized() override { UpdatedDimensions(); }

protected:
    virtual void UpdateValue(float value) = 0;

private:
    float _squareValue = 1;
    float _wideValue = 1;
    stage::Vector2 _squareRatio{4, 3};
    stage::Vector2 _wideRatio{2.16f, 1};
    float Multiplier = 1;

    STAGE_DESCRIBE(
        AspectRatioModifier, (BaseEngineBehaviour), _squareValue, _wideValue, _squareRatio, _wideRatio, Multiplier)
};

class AspectRatioLeftPadding final : public AspectRatioModifier {
public:
    bool IsActive() const { return _isActive; }
    void SetIsActive(bool isActive);

private:
    void UpdateValue(float value) override;
    void SetPadding(float left);

    stage::Ref<stage::LayoutGroup> _target;
    int _defaultValue = 0;
    bool _isActive = true;

    STAGE_DESCRIBE(AspectRatioLeftPadding, (AspectRatioModifier), SetIsActive, _target, _defaultValue, _isActive)
};

class AspectRatioScaler final : public AspectRatioModifier {
    void UpdateValue(float value) override;

    stage::Ref<stage::Transform> _target;
    STAGE_DESCRIBE(AspectRatioScaler, (AspectRatioModifier), _target)
};

}  // namespace Foundation
