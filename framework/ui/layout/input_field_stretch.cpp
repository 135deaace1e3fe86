/*
 * Lets an input field follow the size of its text. Each change of the value leads to a new target
 * stretch, bounded by the configured limits and the free space on the screen, and submitting
 * returns the field to its original size. `_stretch` holds what has been added so far, so edges
 * move only by the difference.
 */
#include "framework/ui/layout/input_field_stretch.h"

#include "framework/ui/layout/move_edges.h"
#include "stage/core/stage.h"
#include "stage/screen/surface.h"
#include "stage/screen/theme.h"

namespace Foundation {

STAGE_REGISTER(InputFieldStretch);

void InputFieldStretch::OnWake() {
    if (!_inputField) return;
    if (!_text) _text = _inputField->Label();
    if (!_textArea) _textArea = &_inputField->Viewport();
    if (!_inputFieldArea) _inputFieldArea = _inputField->GetRect();
    if (_maxChars > 0) _inputField->SetLengthLimit(_maxChars);
    _inputField->SetRestoresOnEscape(false);
    // Measured once, before any stretching, because later sizes of the text are compared with the
    // unstretched area.
    _authoredRoom = Along(_textArea->Size(), GrowingAxis());
    _following += _inputField->OnValueChanged.Subscribe([this](const std::string&) { ExpandTextArea(); });
    _following += _inputField->OnSubmitted.Subscribe([this](const std::string&) { UnExpandTextArea(); });
}

float InputFieldStretch::AllowedSize() const {
    const stage::Axis axis = GrowingAxis();
    float size = _text->PreferredSize(axis);
    if (_limitContainer) size = std::min(size, Along(_limitContainer->Size(), axis));
    if (Along(_maxSize, axis) > 0) size = std::min(size, Along(_maxSize, axis));
    if (_stretchUp && _maxLines > 0) {
        const stage::Font& font = _text->GetFont() ? *_text->GetFont() : *stage::Theme::Current().DefaultFont();
        // The line height is a factor of the font size: 5 lines at 1.2 and size 20 allow 120.
        size = std::min(size, static_cast<float>(_maxLines) * font.LineHeight() * _text->FontSize());
    }
    return size;
}

void InputFieldStretch::ExpandTextArea() {
    const float missing = AllowedSize() - _authoredRoom;
    // The free space is counted from the edge as it is now, so the present stretch is added:
    // stretched by 40 with 10 left, the field may reach 50.
    StretchTo(missing > 0 ? std::min(missing + _expadAddedSpace, _stretch + RoomOnScreen()) : 0);
}

float InputFieldStretch::RoomOnScreen() const {
    const stage::Vector3 corner = stage::Camera::ScreenToWorld(stage::Get<stage::Surface>().Size());
    return Along(_inputFieldArea->PointToLocal(corner).XY() - _inputFieldArea->LocalRect().Max(), GrowingAxis());
}

void InputFieldStretch::StretchTo(float stretch) {
    const float change = std::max(stretch, 0.0f) - _stretch;
    if (change == 0) return;
    _stretch += change;
    MoveEdges(*_inputFieldArea, GrowingAxis(), 0, change);
    if (_objectToResize) {
        using enum StretchStartSize;
        const StretchStartSize side = _objectSideToStartStretch;
        const float way = change * _objectResizeMultiplier;
        const bool isFar = side == Up || side == Right;
        // A positive change moves the chosen edge up or to the right. For 20 and a multiplier of
        // 1, `Up` makes the object 20 taller, while `Down` raises its lower edge and makes it 20
        // shorter.
        MoveEdges(*_objectToResize, side == Up || side == Down ? stage::Axis::Vertical : stage::Axis::Horizontal,
            isFar ? 0 : -way, isFar ? way : 0);
    }
    _onObjectStretched.Raise();
}

}  // namespace Foundation
