// A field that grows with what is written in it, up to a few lines, and never past the edge of the screen.
#pragma once

#include "framework/core/base_engine_behaviour.h"
#include "stage/assets/wired_event.h"
#include "stage/screen/layout_part.h"
#include "stage/widgets/input_field.h"

namespace Foundation {

class InputFieldStretch final : public BaseEngineBehaviour {
public:
    // Which edge of the other rectangle moves along.
    enum class StretchStartSize { Up, Down, Left, Right };

    // Measures the field anew.
    void ExpandTextArea();
    void UnExpandTextArea() { StretchTo(0); }

    void OnWake() override;

private:
    stage::Axis GrowingAxis() const { return _stretchUp ? stage::Axis::Vertical : stage::Axis::Horizontal; }
    float AllowedSize() const;
    float RoomOnScreen() const;
    void StretchTo(float stretch);

    stage::Ref<stage::InputField> _inputField;
    // More room than the text needs, once the field has grown.
    float _expadAddedSpace = 0;
    // 0 or less is no limit, here and below.
    int _maxChars = 500;
    int _maxLines = 5;
    stage::Vector2 _maxSize;
    stage::Ref<stage::RectTransform> _limitContainer;
    // To the right otherwise.
    bool _stretchUp = true;
    stage::Ref<stage::RectTransform> _objectToResize;
    StretchStartSize _objectSideToStartStretch = StretchStartSize::Up;
    float _objectResizeMultiplier = 1;
    stage::WiredEvent<> _onObjectStretched;
    // The field's own, unless others are named.
    stage::Ref<stage::RectTransform> _inputFieldArea;
    stage::Ref<stage::RectTransform> _textArea;
    stage::Ref<stage::Text> _text;

    // How far the field reaches beyond its authored size.
    float _stretch = 0;
    float _authoredRoom = 0;
    stage::Subscriptions _following;

    STAGE_DESCRIBE(InputFieldStretch, (BaseEngineBehaviour), ExpandTextArea, UnExpandTextArea, _inputField,
        _expadAddedSpace, _maxChars, _maxLines, _maxSize, _limitContainer, _stretchUp, _objectToResize,
        _objectSideToStartStretch, _objectResizeMultiplier, _onObjectStretched, _inputFieldArea, _textArea, _text)
    BOOST_DESCRIBE_NESTED_ENUM(StretchStartSize, Up, Down, Left, Right)
};

}  // namespace Foundation
