// Where the player has tapped of late, and what has come to those places since. Whoever taps on presses nothing there
// that he can't have seen.
#pragma once

#include <vector>

#include "stage/core/ref.h"
#include "stage/scene/object.h"

namespace stage {

class Stage;

class LastTaps {
public:
    explicit LastTaps(Stage& stage) : _stage(stage) {}

    // Seconds, from when something comes below a finger until nobody presses it unseen.
    static constexpr double FirstLook = 0.8;
    // The same where he expects it, as the next one in a list that he clears. Still longer than between quick taps.
    static constexpr double NextOfMany = 0.55;

    // Notices what has come below his fingers. Called in each frame, before its presses.
    void Watch();

    // A press here is the second one of a double tap, whose button has gone from here; or it would hit what wants a
    // rested finger, and has only just come to a place on which he taps. It presses nothing.
    bool IsMeantForAnother(Vector2 pixels) const;
    // For whoever hands presses on: false for one that does nothing.
    bool TakesPress(Vector2 pixels);

    // He has pressed it before his finger had rested, and has to wait.
    bool HasRefused(const Object& button) const { return _refused == &button; }

    // He drags, and looks at what he does, or has been led to another place.
    void Forget() { _taps.clear(); }

private:
    // Times are in seconds.
    struct Tap {
        double time = -1;
        Vector2 place;
        Ref<Object> button;
        // Also when it is no more.
        bool hadButton = false;
        // The list that it lies in: where each part stood that was seen.
        std::vector<std::pair<Ref<Object>, Vector3>> list;
        // What can be pressed there now, and when that came or he tapped on it too soon.
        Ref<Object> current;
        double currentSince = -1;
        // He has tapped there again, too soon.
        bool goesOn = false;
    };

    // So near that the same finger may have hit both.
    bool IsNear(const Tap& tap, Vector2 pixels) const;
    // A finger that taps there has not rested for so many seconds.
    bool IsUnrestedAt(Vector2 pixels, double rest = FirstLook) const;
    // It wants more rest than that, or than it has had itself.
    bool IsTooSoon(Vector2 pixels, const Object* button) const;
    bool IsSecondOfDoubleTap(const Tap& first, Vector2 pixels) const;

    Stage& _stage;
    // The latest, and those of the last moment: each thumb taps on at its own place.
    std::vector<Tap> _taps;
    // What he has pressed too soon, until it is ready, and where.
    Ref<Object> _refused;
    Vector2 _refusedAt;
};

}  // namespace stage
