#include "stage/widgets/last_taps.h"

#include <algorithm>

#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/screen/surface.h"
#include "stage/widgets/double_tap.h"
#include "stage/widgets/pointer.h"

namespace stage {

namespace {

// Pixels on a screen 1,000 high: so far apart, two presses are still one double tap.
constexpr float DoubleTapReach = 30;
// A finger that taps on hits now here, now there. It is equally wide however the phone is held, so this is pixels on a
// screen whose shorter side has 1,000.
constexpr float FingerReach = 100;
// Seconds, from a tap until its thumb has gone elsewhere, if there was another tap since.
constexpr double BetweenThumbs = 1;

bool WantsRestedFinger(const Object* button) {
    return button && std::ranges::any_of(button->FindAll<PointerClickHandler>(),
                         [](const PointerClickHandler* handler) { return handler->WantsRestedFinger(); });
}

}  // namespace

void LastTaps::Watch() {
    if (_taps.empty()) return;
    const double now = _stage.Get<Clock>().RealTime();
    std::erase_if(_taps, [&, latest = _taps.back().time](const Tap& tap) {
        return tap.time < latest && now - std::max(tap.time, tap.currentSince) > BetweenThumbs;
    });
    for (Tap& tap : _taps) {
        // It is ready now. Whatever covers it later is no press.
        if (!IsUnrested(tap)) tap.refused = {};
        Object* const current = _stage.Get<Pointers>().ClickableAt(tap.place);
        if (tap.current == current) continue;
        tap.current = current;
        // What he pressed himself is no news to him when only the wait for its answer lay over it. It takes no double
        // tap.
        const bool isHisOwn = current && current == tap.button;
        tap.currentSince = isHisOwn ? tap.time + DoubleTap::Apart - FirstLook : now;
    }
}

bool LastTaps::IsMeantForAnother(Vector2 pixels) const {
    const bool wantsRest = WantsRestedFinger(_stage.Get<Pointers>().ClickableAt(pixels));
    return std::ranges::any_of(_taps, [&](const Tap& tap) {
        return IsNear(tap, pixels) && ((wantsRest && IsUnrested(tap)) || IsSecondOfDoubleTap(tap, pixels));
    });
}

bool LastTaps::TakesPress(Vector2 pixels) {
    const double now = _stage.Get<Clock>().RealTime();
    Object* const button = _stage.Get<Pointers>().ClickableAt(pixels);
    const auto isNear = [&](const Tap& tap) { return IsNear(tap, pixels); };
    if (IsMeantForAnother(pixels)) {
        for (Tap& tap : _taps) {
            if (!isNear(tap)) continue;
            tap.currentSince = now;
            tap.refused = button;
        }
        return false;
    }
    // This one may have fallen beside what has come, and the next one would hit it.
    const auto unrested = std::ranges::find_if(_taps, [&](const Tap& tap) { return isNear(tap) && IsUnrested(tap); });
    const bool isUnrested = unrested != _taps.end();
    const Ref<Object> refused = isUnrested ? unrested->refused : Ref<Object>();
    std::erase_if(_taps, isNear);
    _taps.push_back({.time = now,
        .place = pixels,
        .button = button,
        .hadButton = button != nullptr,
        .current = button,
        .currentSince = isUnrested ? now : -1,
        .refused = refused});
    return true;
}

bool LastTaps::HasRefused(const Object& button) const {
    return std::ranges::any_of(_taps, [&](const Tap& tap) { return tap.refused == &button && IsUnrested(tap); });
}

bool LastTaps::IsNear(const Tap& tap, Vector2 pixels) const {
    const Vector2 screen = _stage.Get<Surface>().Size();
    return (pixels - tap.place).Length() < FingerReach * std::min(screen.x, screen.y) / 1000;
}

bool LastTaps::IsUnrested(const Tap& tap) const {
    return _stage.Get<Clock>().RealTime() - tap.currentSince < FirstLook;
}

bool LastTaps::IsSecondOfDoubleTap(const Tap& first, Vector2 pixels) const {
    const float reach = DoubleTapReach * static_cast<float>(_stage.Get<Surface>().Height()) / 1000;
    const bool isDoubleTap =
        _stage.Get<Clock>().RealTime() - first.time < DoubleTap::Apart && (pixels - first.place).Length() < reach;
    if (!isDoubleTap || !first.hadButton) return false;
    const auto isAt = [&](Vector2 place) {
        return first.button && first.button == _stage.Get<Pointers>().ClickableAt(place);
    };
    return !isAt(first.place) && !isAt(pixels);
}

}  // namespace stage
