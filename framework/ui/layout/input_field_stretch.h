// Makes an input field grow with its text, up to a few lines, and never beyond the edge of the screen.
#pragma once

#include "framework/core/base_engine_behaviour.h"
#include "stage/assets/wired_event.h"
#include "stage/screen/layout_part.h"
#include "stage/widgets/input_field.h"

namespace Foundation {

class InputFieldStretch final : public BaseEngineBehaviour {
public:
    // The edge of `_objectToResize` that moves together with the field.
    enum class StretchStartSize { Up, Down, Left, Right };

    // Fits the size of the field to its text.
    void ExpandTextArea();
    void UnExpandTextArea() { StretchTo(0); }

    void OnWake() override;

private:
    stage::Axis GrowingAxis() const { return _stretchUp ? stage::Axis::Vertical : stage::Axis::Horizontal; }
    float AllowedSize() const;
    float RoomOnScreen() const;
    void StretchTo(float stretch);

    stage::Ref<stage::InputField> _inputField;
    // Space that is added to the size of the text when the field has grown.
    float _expadAddedSpace = 0;
    // Limits for the text and the field. 0 or less means no limit.
    int _maxChars = 500;
    int _maxLines = 5;
    stage::Vector2 _maxSize;
    stage::Ref<stage::RectTransform> _limitContainer;
    // Whether the field grows upwards. If false, it grows to the right.
    bool _stretchUp = true;
    stage::Ref<stage::RectTransform> _objectToResize;
    StretchStartSize _objectSideToStartStretch = StretchStartSize::Up;
    float _objectResizeMultiplier = 1;
    stage::WiredEvent<> _onObjectStretched;
    // Parts of the field. If they aren't set, they are taken from `_inputField`.
    stage::Ref<stage::RectTransform> _inputFieldArea;
    stage::Ref<stage::RectTransform> _textArea;
    stage::Ref<stage::Text> _text;

    // How much larger the field is than in the template.
    float _stretch = 0;
    float _authoredRoom = 0;
    stage::Subscriptions _following;

    STAGE_DESCRIBE(InputFieldStretch, (BaseEngineBehaviour), ExpandTextArea, UnExpandTextArea, _inputField,
        _expadAddedSpace, _maxChars, _maxLines, _maxSize, _limitContainer, _stretchUp, _objectToResize,
        _objectSideToStartStretch, _objectResizeMultiplier, _onObjectStretched, _inputFieldArea, _textArea, _text)
    BOOST_DESCRIBE_NESTED_ENUM(StretchStartSize, Up, Down, Left, Right)
};

}  // namespace Foundation
