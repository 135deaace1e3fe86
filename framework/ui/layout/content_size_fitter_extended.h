// Fits a rectangle to its content, within limits. The rectangle grows only towards the sides that are set.
#pragma once

#include "stage/widgets/layout.h"

namespace Foundation {

class ContentSizeFitterExtended final : public stage::ContentSizeFitter {
public:
    // Returns the default size, which can serve as a limit. It is the size in the template, unless another default was
    // set.
    stage::Vector2 DefaultSize() const { return _overrideDefaultSize ? _defaultSize : _capturedDefault; }
    void SetDefaultSize(stage::Vector2 size);

    void Arrange(stage::Axis axis) override;
    void OnEnable() override;

private:
    void CaptureDefault();
    // Applies the limits that are enabled below. If they contradict each other, the default size wins over the maximum,
    // and the maximum over the minimum.
    float Limited(stage::Axis axis, float size) const;

    // The sides towards which the rectangle grows. If both sides of an axis are false, the size on that axis is fixed.
    bool _growUp = true;
    bool _growDown = false;
    bool _growLeft = false;
    bool _growRight = false;
    bool _useMinHeight = false;
    float _minHeight = 0;
    bool _useMaxHeight = false;
    float _maxHeight = 0;
    bool _useDefaultAsMinHeight = true;
    bool _useDefaultAsMaxHeight = false;
    bool _useMinWidth = false;
    float _minWidth = 0;
    bool _useMaxWidth = false;
    float _maxWidth = 0;
    bool _useDefaultAsMinWidth = true;
    bool _useDefaultAsMaxWidth = false;
    bool _overrideDefaultSize = false;
    stage::Vector2 _defaultSize;
    stage::Vector2 _capturedDefault;

    STAGE_DESCRIBE(ContentSizeFitterExtended, (stage::ContentSizeFitter), _growUp, _growDown, _growLeft, _growRight,
        _useMinHeight, _minHeight, _useMaxHeight, _maxHeight, _useDefaultAsMinHeight, _useDefaultAsMaxHeight,
        _useMinWidth, _minWidth, _useMaxWidth, _maxWidth, _useDefaultAsMinWidth, _useDefaultAsMaxWidth,
        _overrideDefaultSize, _defaultSize)
};

}  // namespace Foundation
