// Sizes its rectangle to its content, between limits, and grows towards chosen sides only.
#pragma once

#include "stage/widgets/layout.h"

namespace Foundation {

class ContentSizeFitterExtended final : public stage::ContentSizeFitter {
public:
    // How large it is without content: as authored, unless somebody says otherwise.
    stage::Vector2 DefaultSize() const { return _overrideDefaultSize ? _defaultSize : _capturedDefault; }
    void SetDefaultSize(stage::Vector2 size);

    void Arrange(stage::Axis axis) override;
    void OnEnable() override;

private:
    void CaptureDefault();
    // Later limits win over earlier ones.
    float Limited(stage::Axis axis, float size) const;

    // An axis without a direction keeps its size.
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
