#include "stage/widgets/last_taps.h"

#include <algorithm>

#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/scene/transform.h"
#include "stage/screen/surface.h"
#include "stage/widgets/double_tap.h"
#include "stage/widgets/pointer.h"
#include "stage/widgets/scroll_view.h"

namespace stage {

namespace {

// Pixels on a screen 1,000 high: so far apart, two presses are still one double tap.
constexpr float DoubleTapReach = 30;
// A finger that taps on hits now here, now there. It is equally wide however the phone is held, so this is pixels on a
// screen whose shorter side has 1,000.
constexpr float FingerReach = 100;
// Seconds, from a tap until its thumb has gone elsewhere, if there was another tap since.
constexpr double BetweenThumbs = 1;

double WantedRest(const Object* button) {
    double rest = 0;
    if (!button) return rest;
    for (const auto* const handler : button->FindAll<PointerClickHandler>())
        rest = std::max(rest, handler->WantedRest());
    return rest;
}

}  // namespace

void LastTaps::Watch() {
    // It is ready now. Whatever covers it later is no press.
    if (!IsTooSoon(_refusedAt, _refused.Get())) _refused = {};
    if (_taps.empty()) return;
    const double now = _stage.Get<Clock>().RealTime();
    std::erase_if(_taps, [&, latest = _taps.back().time](const Tap& tap) {
        return tap.time < latest && now - std::max(tap.time, tap.currentSince) > BetweenThumbs;
    });
    for (Tap& tap : _taps) {
        Object* const current = _stage.Get<Pointers>().ClickableAt(tap.place);
        if (tap.current == current) continue;
        tap.current = current;
        // What he pressed himself is no news to him when only the wait for its answer lay over it, unless he went on
        // tapping meanwhile. It takes no double tap.
        const bool isHisOwn = current && current == tap.button && !tap.goesOn;
        tap.currentSince = isHisOwn ? tap.time + DoubleTap::Apart - FirstLook : now;
    }
}

bool LastTaps::IsMeantForAnother(Vector2 pixels) const {
    if (IsTooSoon(pixels, _stage.Get<Pointers>().ClickableAt(pixels))) return true;
    return std::ranges::any_of(_taps, [&](const Tap& tap) { return IsSecondOfDoubleTap(tap, pixels); });
}

bool LastTaps::TakesPress(Vector2 pixels) {
    const double now = _stage.Get<Clock>().RealTime();
    Object* const button = _stage.Get<Pointers>().ClickableAt(pixels);
    const auto isNear = [&](const Tap& tap) { return IsNear(tap, pixels); };
    if (IsMeantForAnother(pixels)) {
        for (Tap& tap : _taps) {
            if (!isNear(tap)) continue;
            tap.currentSince = now;
            tap.goesOn = true;
        }
        _refused = button;
        _refusedAt = pixels;
        return false;
    }
    // This one may have fallen beside what has come, and the next one would hit it.
    const bool isUnrested = IsUnrestedAt(pixels);
    std::erase_if(_taps, isNear);
    _taps.push_back({.time = now,
        .place = pixels,
        .button = button,
        .hadButton = button != nullptr,
        .current = button,
        .currentSince = isUnrested ? now : -1});
    if (const auto* const list = button ? button->FindInParents<ScrollView>() : nullptr)
        list->GetObject().ForEach([&](Object& part) {
            if (part.IsActiveInHierarchy()) _taps.back().list.emplace_back(&part, part.GetTransform().Position());
        });
    return true;
}

bool LastTaps::IsNear(const Tap& tap, Vector2 pixels) const {
    const Vector2 screen = _stage.Get<Surface>().Size();
    return (pixels - tap.place).Length() < FingerReach * std::min(screen.x, screen.y) / 1000;
}

bool LastTaps::IsUnrestedAt(Vector2 pixels, double rest) const {
    const double now = _stage.Get<Clock>().RealTime();
    return std::ranges::any_of(
        _taps, [&](const Tap& tap) { return IsNear(tap, pixels) && now - tap.currentSince < rest; });
}

bool LastTaps::IsTooSoon(Vector2 pixels, const Object* button) const {
    const double rest = WantedRest(button), now = _stage.Get<Clock>().RealTime();
    // Where a row has gone, those below it have moved up, also for a finger that is on its way to another one.
    const auto hasMoved = [&](const Tap& tap) {
        if (now - tap.currentSince >= rest) return false;
        // What has only just come into view stands or moves with its row.
        for (const Object* part = button; part; part = part->Parent())
            for (const auto& [seen, place] : tap.list)
                if (seen == part) return place != part->GetTransform().Position();
        return false;
    };
    return IsUnrestedAt(pixels, rest) || std::ranges::any_of(_taps, hasMoved);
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
