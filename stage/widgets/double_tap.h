// The second press of a double tap is meant for what lay under the finger at the first one. Where something has come
// over it or gone from it meanwhile, that press does nothing.
#pragma once

namespace stage {

class Stage;

class DoubleTap {
public:
    explicit DoubleTap(Stage& stage) : _stage(stage) {}

    // Seconds. Two presses less far apart are one double tap.
    static constexpr double Apart = 0.4;
    // Seconds. Nobody answers sooner to what he sees.
    static constexpr double Reaction = 0.35;

    // Something that lies over all else has come or gone, such as a popup.
    void NoteNewFront();

    // A press would come too soon now.
    bool IsIgnored() const;
    // For whoever hands presses on: false for one that does nothing.
    bool TakesPress();
    // The latest press began before he can have seen what lies over all else now.
    bool WasOnItsWay() const { return _lastPress < _lastNewFront + Reaction; }

private:
    Stage& _stage;
    // Seconds.
    double _lastPress = -1, _lastPressOnOldFront = -1, _lastNewFront = -1;
};

}  // namespace stage
