// Ignores the second press of a double tap if something, such as a popup, has appeared or disappeared since the first
// press. The player meant to press what was there before.
#pragma once

namespace stage {

class Stage;

class DoubleTap {
public:
    explicit DoubleTap(Stage& stage) : _stage(stage) {}

    // Seconds. Two presses within this time are a double tap.
    static constexpr double MaxInterval = 0.4;
    // Seconds. Players can't react faster than this to something new on the screen.
    static constexpr double ReactionTime = 0.35;

    // Call this when the second press of a double tap must be ignored: when a popup has appeared or disappeared, for
    // example, or when a press has changed what a button does.
    void NoteNewFront();

    // Whether a press would be ignored now.
    bool IsIgnored() const;
    // Call this for each press. False if the press has to be ignored.
    bool AcceptPress();
    // Whether the latest press came too early for the player to have noticed what appeared or disappeared last.
    bool WasPressTooEarly() const { return _lastPress < _lastNewFront + ReactionTime; }

private:
    Stage& _stage;
    // Seconds.
    double _lastPress = -1, _lastPressOnOldFront = -1, _lastNewFront = -1;
};

}  // namespace stage
