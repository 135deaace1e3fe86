/*
 * Moves a car and its parts, and keeps track of what sits in each slot. A part is put on in two
 * steps: Expect records the name of the wanted template, and once that is loaded, AttachAddon or
 * ClearSlot settles the slot. Expects lets the loader recognise a template that arrives too late.
 * The car is itself a CarAddonView, so OnUpdate moves its own wheels and waving parts just as it
 * does those of an attached part.
 */
#include "game/cars/car_avatar_view.h"

#include <algorithm>
#include <cmath>

#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/motion/tween.h"
#include "stage/widgets/idle_animations.h"

namespace Engine {

STAGE_REGISTER(CarAddonView);
STAGE_REGISTER(CarAvatarView);

void CarAddonView::OnUpdate() {
    if (_animation == CarAvatarAnimation::none || (_turning.empty() && _waving.empty())) return;
    const bool isDriving = _animation == CarAvatarAnimation::street;
    // While the car isn't driving, its parts only move as decoration. Such animations pause when the player hasn't
    // touched the screen for a while.
    if (!isDriving && stage::Get<stage::IdleAnimations>().ArePaused()) return;
    const float seconds = stage::Get<stage::Clock>().DeltaTime();
    // At 540 degrees per second and 60 frames per second, a wheel turns by 9 degrees per frame.
    if (isDriving)
        for (const auto& wheel : _turning)
            wheel->SetLocalRotation({0, 0, wheel->LocalRotation().z - _degreesPerSecond * seconds});
    const float wind = isDriving ? 6 : 2;
    // `_waved` is the phase of the swing in radians. It runs on when the animation changes, so the
    // speed changes without a jump in phase.
    _waved += seconds * (isDriving ? 12 : 2.5f);
    for (const auto& waving : _waving) waving->SetLocalRotation({0, 0, wind * std::sin(_waved)});
}

CarViewAddonSlot* CarAvatarView::Find(const std::string& slotId) {
    const auto found = std::ranges::find(_addons, slotId, &CarViewAddonSlot::SlotId);
    return found == _addons.end() ? nullptr : &*found;
}

bool CarAvatarView::Expect(const std::string& slotId, const std::string& assetName) {
    CarViewAddonSlot* const slot = Find(slotId);
    // `exchange` stores the new name and returns the old one, so asking and recording are a single
    // step. A second request for the same template gets false.
    return slot && std::exchange(slot->AssetName, assetName) != assetName;
}

bool CarAvatarView::Expects(const std::string& slotId, const std::string& assetName) const {
    return std::ranges::any_of(
        _addons, [&](const auto& slot) { return slot.SlotId == slotId && slot.AssetName == assetName; });
}

// The slot must exist, since the result of Find is used unchecked. The same holds for ClearSlot.
void CarAvatarView::AttachAddon(const std::string& slotId, CarAddonView& addon) {
    CarViewAddonSlot& slot = *Find(slotId);
    if (slot.Addon) slot.Addon->GetObject().Destroy();
    slot.Addon = &addon;
    addon.GetObject().SetParent(&slot.Container->GetObject(), stage::Reparent::KeepLocal);
    // A part can arrive long after PlayAnimation was called on the car, so it has to catch up
    // here.
    addon.PlayAnimation(CurrentAnimation());
    if (slot.Default) slot.Default->GetObject().Hide();
    if (slot.Marker) slot.Marker->GetObject().Hide();
}

void CarAvatarView::ClearSlot(const std::string& slotId) {
    CarViewAddonSlot& slot = *Find(slotId);
    // Forget the name, so that a part that could not be loaded can be requested again.
    slot.AssetName.clear();
    if (slot.Addon) slot.Addon->GetObject().Destroy();
    slot.Addon = {};
    if (slot.Default) slot.Default->GetObject().Show();
    if (slot.Marker) slot.Marker->GetObject().Show();
}

void CarAvatarView::SetDriver(const std::optional<PlayerPicture>& driver) {
    driver ? _driver->Show(*driver) : _driver->ShowOwn();
}

void CarAvatarView::PlayAnimation(CarAvatarAnimation animation) {
    CarAddonView::PlayAnimation(animation);
    for (const CarViewAddonSlot& slot : _addons) {
        if (slot.Addon) slot.Addon->PlayAnimation(animation);
        // The default part is told even while it is hidden, so that it moves correctly when
        // ClearSlot shows it again.
        if (slot.Default) slot.Default->PlayAnimation(animation);
    }
}

void CarAvatarView::Dip(const std::string& slotId) {
    constexpr float Seconds = 0.2f;
    Tweens().KillAllTweens();
    // The car sinks down on its wheels, and comes up again.
    stage::RectTransform& car = *GetRect();
    const float scale = car.LocalScale().x, height = car.Height() * scale;
    const stage::Vector3 place = car.LocalPosition();
    Tweens().Register(stage::Tween::Value(0.f, 1.f, Seconds,
                          [this, scale, height, place](float time) {
                              // Half a sine wave: 0 at the start, 0.05 in the middle, about 0 at
                              // the end. A car 200 high shrinks to 190 and moves down by 5, which
                              // keeps its lower edge in place if its pivot is in the middle.
                              const float dip = 0.05f * std::sin(time * 3.14159f);
                              GetRect()->SetLocalScale({scale, scale * (1 - dip), 1});
                              GetRect()->SetLocalPosition({place.x, place.y - height * dip / 2, place.z});
                          })
                          .SetTarget(this),
        true);
    const CarViewAddonSlot* const slot = Find(slotId);
    if (!slot || !slot->Addon) return;
    slot->Addon->GetRect()->SetLocalScale({0.3f, 0.3f, 1});
    Tweens().Register(stage::Tween::Scale(slot->Addon, 1, Seconds).SetEase(stage::Ease::OutBack), true);
}

void CarAvatarView::PlaceIn(stage::RectTransform& place) {
    // A running dip would keep writing the old scale and position over the new ones.
    Tweens().KillAllTweens();
    stage::RectTransform& car = *GetRect();
    car.GetObject().SetParent(&place.GetObject(), stage::Reparent::KeepLocal);
    // A car 400 wide in a place 300 wide gets the scale 0.75. The height of the place has no
    // influence.
    const float scale = place.Width() / car.Width();
    car.SetLocalScale({scale, scale, 1});
    const stage::Rect room = place.LocalRect();
    car.SetLocalPosition({room.x + room.width / 2, room.y + room.height / 2});
}

}  // namespace Engine
