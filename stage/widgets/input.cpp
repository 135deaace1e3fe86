/*
 * Queues input as functions and applies them once per frame, so that fed input doesn't change the
 * state in the middle of a frame. ReadFrame clears what belonged to the last frame, ages the
 * touches, runs the queue in the order of arrival and then raises OnRead. Held keys, buttons and
 * the mouse position carry over. A touch change that would hide a Began is queued again for the
 * next frame.
 */
#include "stage/widgets/input.h"

#include "stage/core/loop.h"
#include "stage/core/stage.h"

namespace stage {

namespace {

// Whether a key acts only once while it is held. Other keys repeat.
bool ActsOnce(Key key) {
    return key == Key::Escape || key == Key::Return || key == Key::KeypadEnter || key == Key::Space;
}

}  // namespace

Input::Input(Stage& stage) : _reading(stage.Get<Loop>().At(Phase::Input).Subscribe([this] { ReadFrame(); })) {}

void Input::FeedKey(Key key, bool down) {
    _arriving.push_back([this, key, index = static_cast<std::size_t>(key), down] {
        // A key that arrives as down while it is held is a repeat. Repeats of Backspace add
        // strokes but no press; repeats of Escape add neither.
        const bool isNew = !IsHeld(key);
        if (down && isNew) _pressed.set(index);
        if (down && (isNew || !ActsOnce(key))) _strokes.push_back({key, {}, IsHeld(Key::Shift), IsHeld(Key::Control)});
        _held.set(index, down);
    });
}

void Input::FeedText(std::string text, bool isUnfinished) {
    _arriving.push_back([this, text = std::move(text), isUnfinished] {
        if (!isUnfinished) _typed += text;
        _strokes.push_back({.text = text, .isUnfinished = isUnfinished});
    });
}

void Input::FeedMouseMove(Vector2 position) {
    _arriving.push_back([this, position] {
        _mouse = position;
        // If no mouse touch exists, ApplyTouch ignores the move, but the change is still listed.
        Apply(MousePointer, MouseButton::Left, TouchPhase::Moved, position);
    });
}

void Input::FeedMouseButton(MouseButton button, bool down) {
    _arriving.push_back([this, button, down] {
        _buttons.set(static_cast<std::size_t>(button), down);
        Apply(MousePointer, button, down ? TouchPhase::Began : TouchPhase::Ended, _mouse);
    });
}

void Input::FeedWheel(Vector2 lines) {
    _arriving.push_back([this, lines] { _wheel += lines; });
}

void Input::FeedTouch(int id, TouchPhase phase, Vector2 position) {
    _arriving.push_back([this, id, phase, position] { Apply(id, MouseButton::Left, phase, position); });
}

void Input::FeedReleaseAll() {
    _arriving.push_back([this] {
        _held.reset();
        for (std::size_t button = 0; button < _buttons.size(); ++button)
            if (_buttons[button]) Apply(MousePointer, static_cast<MouseButton>(button), TouchPhase::Cancelled, _mouse);
        _buttons.reset();
        // The mouse was cancelled through its buttons above. Touches that ended in this frame are
        // still in the list, so skip them.
        for (const Touch touch : std::vector(_touches))
            if (touch.phase != TouchPhase::Ended && touch.id != MousePointer)
                Apply(touch.id, MouseButton::Left, TouchPhase::Cancelled, touch.position);
    });
}

void Input::ReadFrame() {
    _pressed.reset();
    _typed.clear();
    _strokes.clear();
    _wheel = {};
    _changes.clear();
    // Age the old touches before the new changes run. Otherwise a touch that begins now would
    // become Stationary before anyone saw it as Began.
    AgeTouches();
    // The exchange leaves an empty queue, so changes that are put off while this loop runs wait
    // for the next frame instead of growing the list under it.
    for (const auto& change : std::exchange(_arriving, {})) change();
    OnRead.Raise();
}

void Input::AgeTouches() {
    std::erase_if(
        _touches, [](const Touch& t) { return t.phase == TouchPhase::Ended || t.phase == TouchPhase::Cancelled; });
    for (Touch& touch : _touches) {
        touch.phase = TouchPhase::Stationary;
        touch.delta = {};
    }
}

void Input::Apply(int pointer, MouseButton button, TouchPhase phase, Vector2 position) {
    _changes.push_back({pointer, button, phase, position});
    if (button == MouseButton::Left) ApplyTouch(pointer, phase, position);
}

// Changes that are put off come back here and not to Apply, so PointerChanges lists them once.
void Input::ApplyTouch(int pointer, TouchPhase phase, Vector2 position) {
    const auto touch = std::find_if(_touches.begin(), _touches.end(), [&](const Touch& t) { return t.id == pointer; });
    if (phase == TouchPhase::Began) {
        if (touch == _touches.end()) _touches.push_back({pointer, phase, position, {}});
        else if (touch->phase != TouchPhase::Began) *touch = {pointer, phase, position, {}};
        // Two taps have begun in the same slow frame. The end of the first tap is reported in the next frame, so the
        // second tap has to wait too.
        else _arriving.push_back([this, pointer, phase, position] { ApplyTouch(pointer, phase, position); });
    } else if (touch != _touches.end()) {
        // Several moves in a frame add up: from 10 to 14 to 20, the delta is 4 + 6 = 10.
        touch->delta += position - touch->position;
        touch->position = position;
        // A new touch is reported as Began for a whole frame. If it has already ended, report that in the next frame.
        if (touch->phase != TouchPhase::Began) touch->phase = phase;
        else if (phase != TouchPhase::Moved)
            _arriving.push_back([this, pointer, phase, position] { ApplyTouch(pointer, phase, position); });
    }
}

}  // namespace stage
