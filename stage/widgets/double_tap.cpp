/*
 * Compares press times with the last press before a change: after a press at 10.0 and a new front
 * at 10.1, presses before 10.4 are ignored.
 */
#include "stage/widgets/double_tap.h"

#include "stage/core/clock.h"
#include "stage/core/stage.h"

namespace stage {

void DoubleTap::NoteNewFront() {
    _lastPressOnOldFront = _lastPress;
    _lastNewFront = _stage.Get<Clock>().RealTime();
}

bool DoubleTap::IsIgnored() const { return _stage.Get<Clock>().RealTime() - _lastPressOnOldFront < MaxInterval; }

bool DoubleTap::AcceptPress() {
    const bool isIgnored = IsIgnored();
    // Ignored presses are stored too, but don't extend the time in which presses are ignored.
    _lastPress = _stage.Get<Clock>().RealTime();
    return !isIgnored;
}

}  // namespace stage
