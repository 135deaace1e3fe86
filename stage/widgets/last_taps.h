// Remembers where the player has tapped recently, and what has appeared there since. A player who taps quickly must not
// press something that they can't have seen yet.
#pragma once

#include <vector>

#include "stage/core/ref.h"
#include "stage/scene/object.h"

namespace stage {

class Stage;

class LastTaps {
public:
    explicit LastTaps(Stage& stage) : _stage(stage) {}

    // Seconds. When something appears under a finger, the player needs this long to notice it.
    static constexpr double NoticeTime = 0.8;
    // Seconds. The player needs only this long to notice something expected, such as the next row while clearing a
    // list. This is still longer than the pause between quick taps, so those are ignored.
    static constexpr double NoticeTimeInList = 0.55;

    // Notices what has appeared where the player has tapped. Called in each frame, before presses are handled.
    void Watch();

    // Whether to ignore a press at this place, because the player can't have meant it: a button that needs a pause has
    // just appeared or moved here, or the first press of a double tap has made its button disappear.
    bool ShouldIgnorePress(Vector2 pixels) const;
    // Call this for each press. False if the press has to be ignored.
    bool AcceptPress(Vector2 pixels);

    // Whether the player has pressed this button too soon, and has to wait before pressing it again.
    bool HasRefused(const Object& button) const { return _refused == &button; }

    // Forgets all taps. Call this when the player can't be about to press something unseen: after a drag, or when
    // another part of the game has opened.
    void Forget() { _taps.clear(); }

private:
    // Times are in seconds.
    struct Tap {
        double time = -1;
        Vector2 place;
        Ref<Object> button;
        // Whether the tap has hit a button. Stays true if that button is destroyed.
        bool hadButton = false;
        // The visible parts of the list that contains the button, with their positions at the time of the tap.
        std::vector<std::pair<Ref<Object>, Vector3>> list;
        // The object that can be pressed there now, and the time from which it counts as new. -1 if it was there long
        // before the tap.
        Ref<Object> current;
        double currentSince = -1;
        // Whether the player has tapped there again too soon.
        bool wasTappedAgain = false;
    };

    // Whether this place is so close to the tap that the same finger may hit it.
    bool IsNear(const Tap& tap, Vector2 pixels) const;
    // Whether something has appeared near this place less than `pause` seconds ago, where the player has been tapping.
    bool HasJustAppearedAt(Vector2 pixels, double pause = NoticeTime) const;
    // Whether the button has appeared or moved here so recently that the player can't press it yet.
    bool IsTooSoon(Vector2 pixels, const Object* button) const;
    bool IsSecondOfDoubleTap(const Tap& first, Vector2 pixels) const;

    Stage& _stage;
    // The latest tap, and other recent ones: the player may be tapping in two places, with both thumbs.
    std::vector<Tap> _taps;
    // The button that was pressed too soon, and the place of that press. Null as soon as the button can be pressed.
    Ref<Object> _refused;
    Vector2 _refusedAt;
};

}  // namespace stage
