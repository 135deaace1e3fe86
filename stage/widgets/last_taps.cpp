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

// In pixels of a screen 1,000 pixels high. Two presses can be a double tap if they are closer together than this.
constexpr float DoubleTapReach = 30;
// Taps that are no farther apart than this may be from the same finger. In thousandths of the screen's shorter side, so
// that the distance is the same however the phone is held.
constexpr float FingerReach = 100;
// Seconds. Earlier taps in other places are remembered for at least this long, because the player may be tapping with
// both thumbs.
constexpr double BetweenThumbs = 1;

double PauseBeforePress(const Object* button) {
    double pause = 0;
    if (!button) return pause;
    for (const auto* const handler : button->FindAll<PointerClickHandler>())
        pause = std::max(pause, handler->PauseBeforePress());
    return pause;
}

}  // namespace

void LastTaps::Watch() {
    // `_refused` is the button that the player has pressed too soon. Forget it once it can be pressed. Otherwise, it
    // would look disabled again if something covers it later.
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
        // A pressed button may disappear until the server has answered, and then return. Players expect that, so the
        // button only ignores the second press of a double tap. But if the player has tapped there again in the
        // meantime, treat it like a new button.
        const bool isSameButton = current && current == tap.button && !tap.wasTappedAgain;
        tap.currentSince = isSameButton ? tap.time + DoubleTap::MaxInterval - NoticeTime : now;
    }
}

bool LastTaps::ShouldIgnorePress(Vector2 pixels) const {
    if (IsTooSoon(pixels, _stage.Get<Pointers>().ClickableAt(pixels))) return true;
    return std::ranges::any_of(_taps, [&](const Tap& tap) { return IsSecondOfDoubleTap(tap, pixels); });
}

bool LastTaps::AcceptPress(Vector2 pixels) {
    const double now = _stage.Get<Clock>().RealTime();
    Object* const button = _stage.Get<Pointers>().ClickableAt(pixels);
    const auto isNear = [&](const Tap& tap) { return IsNear(tap, pixels); };
    if (ShouldIgnorePress(pixels)) {
        for (Tap& tap : _taps) {
            if (!isNear(tap)) continue;
            tap.currentSince = now;
            tap.wasTappedAgain = true;
        }
        _refused = button;
        _refusedAt = pixels;
        return false;
    }
    // Something may have appeared here just before this press. The player may not have noticed it yet, so remember the
    // time: the next press may have to be ignored.
    const bool hasJustAppeared = HasJustAppearedAt(pixels);
    std::erase_if(_taps, isNear);
    _taps.push_back({.time = now,
        .place = pixels,
        .button = button,
        .hadButton = button != nullptr,
        .current = button,
        .currentSince = hasJustAppeared ? now : -1});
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

bool LastTaps::HasJustAppearedAt(Vector2 pixels, double pause) const {
    const double now = _stage.Get<Clock>().RealTime();
    return std::ranges::any_of(
        _taps, [&](const Tap& tap) { return IsNear(tap, pixels) && now - tap.currentSince < pause; });
}

bool LastTaps::IsTooSoon(Vector2 pixels, const Object* button) const {
    const double pause = PauseBeforePress(button), now = _stage.Get<Clock>().RealTime();
    // Whether the button has moved since this tap. When a row of a list disappears, the rows below it move up, and the
    // player would press the wrong one.
    const auto hasMoved = [&](const Tap& tap) {
        if (now - tap.currentSince >= pause) return false;
        // The button may not have been visible at the time of the tap. If so, check the position of its nearest parent
        // that was visible, such as its row.
        for (const Object* part = button; part; part = part->Parent())
            for (const auto& [seen, place] : tap.list)
                if (seen == part) return place != part->GetTransform().Position();
        return false;
    };
    return HasJustAppearedAt(pixels, pause) || std::ranges::any_of(_taps, hasMoved);
}

bool LastTaps::IsSecondOfDoubleTap(const Tap& first, Vector2 pixels) const {
    const float reach = DoubleTapReach * static_cast<float>(_stage.Get<Surface>().Height()) / 1000;
    const bool isDoubleTap =
        _stage.Get<Clock>().RealTime() - first.time < DoubleTap::MaxInterval && (pixels - first.place).Length() < reach;
    if (!isDoubleTap || !first.hadButton) return false;
    const auto isAt = [&](Vector2 place) {
        return first.button && first.button == _stage.Get<Pointers>().ClickableAt(place);
    };
    return !isAt(first.place) && !isAt(pixels);
}

}  // namespace stage
