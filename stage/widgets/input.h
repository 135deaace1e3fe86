// Keys, mouse and touches, as the game sees them in one frame. They come from the window, or from a test.
#pragma once

#include <array>
#include <bitset>
#include <optional>
#include <string>
#include <vector>

#include <boost/describe/enum.hpp>

#include "stage/core/event.h"
#include "stage/core/geometry.h"

namespace stage {

class Stage;

enum class Key {
    Escape,  // the back key
    Return,
    KeypadEnter,
    Backspace,
    Delete,
    Tab,
    Space,
    Left,
    Right,
    Up,
    Down,
    Home,
    End,
    PageUp,
    PageDown,
    Shift,
    Control,
    A,
    C,
    V,
    X,
    Count
};

enum class TouchPhase { Began, Moved, Stationary, Ended, Cancelled };
BOOST_DESCRIBE_ENUM(TouchPhase, Began, Moved, Stationary, Ended, Cancelled)

// Positions are in pixels from the lower left corner of the screen.
struct Touch {
    int id = 0;
    TouchPhase phase = TouchPhase::Began;
    Vector2 position;
    Vector2 delta;
};

enum class MouseButton { Left, Right, Middle, Count };

class Input {
public:
    explicit Input(Stage& stage);

    bool WasPressed(Key key) const { return _pressed[static_cast<std::size_t>(key)]; }
    bool IsHeld(Key key) const { return _held[static_cast<std::size_t>(key)]; }
    bool AnyKeyPressed() const { return _pressed.any(); }
    bool AnyKeyHeld() const { return _held.any(); }
    // The text that was typed in this frame, as UTF-8.
    const std::string& TypedText() const { return _typed; }
    // A key press or typed text. A slow frame may bring several, and a text field needs them in the order of their
    // arrival.
    struct Stroke {
        // Empty if this is text.
        std::optional<Key> key;
        std::string text;
        bool hasShift = false, hasControl = false;
        // Whether an input method is still composing the text. The next text then replaces it.
        bool isUnfinished = false;
    };
    const std::vector<Stroke>& Strokes() const { return _strokes; }
    // Call this after acting on a key. WasPressed then returns false for this key during the rest of the frame.
    void Take(Key key) { _pressed.reset(static_cast<std::size_t>(key)); }

    // All touches, including the left mouse button.
    const std::vector<Touch>& Touches() const { return _touches; }
    Vector2 MousePosition() const { return _mouse; }
    // How far the wheel was turned. One notch away from the player is 1.
    Vector2 Wheel() const { return _wheel; }

    // Presses, moves and releases in the order of their arrival. A press and its release may arrive in the same frame.
    struct PointerChange {
        int pointer;
        MouseButton button;
        TouchPhase phase;
        Vector2 position;
    };
    static constexpr int MousePointer = -1;
    const std::vector<PointerChange>& PointerChanges() const { return _changes; }

    // Input that is fed in here takes effect in the next input phase.
    void FeedKey(Key key, bool down);
    void FeedText(std::string text, bool isUnfinished = false);
    void FeedMouseMove(Vector2 position);
    void FeedMouseButton(MouseButton button, bool down);
    void FeedWheel(Vector2 lines);
    void FeedTouch(int id, TouchPhase phase, Vector2 position);
    // Releases all keys, buttons and touches, as when the window is hidden or loses the focus.
    void FeedReleaseAll();

    // Raised in each frame when its input is ready, before any update.
    Event<> OnRead;
    // Raised in each frame while a text field has the focus, with the caret's rectangle in pixels. Input methods show
    // their suggestions beside it.
    Event<const Rect&> OnCaretMoved;
    // Raised when an input method has to stop composing. The text that it has composed so far stays.
    Event<> OnComposingEnded;

private:
    void ReadFrame();
    void AgeTouches();
    void Apply(int pointer, MouseButton button, TouchPhase phase, Vector2 position);
    void ApplyTouch(int pointer, TouchPhase phase, Vector2 position);

    std::vector<std::function<void()>> _arriving;
    std::bitset<static_cast<std::size_t>(Key::Count)> _pressed, _held;
    std::bitset<static_cast<std::size_t>(MouseButton::Count)> _buttons;
    std::string _typed;
    std::vector<Stroke> _strokes;
    Vector2 _mouse, _wheel;
    std::vector<Touch> _touches;
    std::vector<PointerChange> _changes;
    Subscription _reading;
};

}  // namespace stage
