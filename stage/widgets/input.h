// Keys, mouse and touches as the game reads them in a frame. The window feeds them; so does a test.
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

// Pixels from the lower left corner of the screen.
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
    // Characters typed in this frame, UTF-8.
    const std::string& TypedText() const { return _typed; }
    // Keys and text in order of arrival, for whoever is written into: a slow frame may bring several.
    struct Stroke {
        // Nothing for text.
        std::optional<Key> key;
        std::string text;
        bool hasShift = false, hasControl = false;
        // An input method is still composing it: the next text takes its place.
        bool isUnfinished = false;
    };
    const std::vector<Stroke>& Strokes() const { return _strokes; }
    // Whoever acts on a key may keep it from those who come later in this frame.
    void Take(Key key) { _pressed.reset(static_cast<std::size_t>(key)); }

    // The left mouse button appears as a touch too.
    const std::vector<Touch>& Touches() const { return _touches; }
    Vector2 MousePosition() const { return _mouse; }
    // Lines, positive away from the player.
    Vector2 Wheel() const { return _wheel; }

    // In order of arrival, for those who must not lose a press and a release within one frame.
    struct PointerChange {
        int pointer;
        MouseButton button;
        TouchPhase phase;
        Vector2 position;
    };
    static constexpr int MousePointer = -1;
    const std::vector<PointerChange>& PointerChanges() const { return _changes; }

    // What arrives counts from the next frame on.
    void FeedKey(Key key, bool down);
    void FeedText(std::string text, bool isUnfinished = false);
    void FeedMouseMove(Vector2 position);
    void FeedMouseButton(MouseButton button, bool down);
    void FeedWheel(Vector2 lines);
    void FeedTouch(int id, TouchPhase phase, Vector2 position);
    // A window that goes away releases everything.
    void FeedReleaseAll();

    // Raised once this frame's input is in place, before any update.
    Event<> OnRead;
    // Where the next letter will stand, in pixels. Input methods offer their words beside it.
    Event<const Rect&> OnWritingPlace;
    // What an input method was composing stays as it stands.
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
