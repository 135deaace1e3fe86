// A car on the screen. Its template, "garage/Car", has slots for parts. Each part is a template of its own. Paints are
// made for one car, other parts for several.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/cars/car_avatar.h"
#include "stage/screen/image.h"

namespace Engine {

// A car, or a part of a car.
class CarAddonView : public BaseView<> {
public:
    virtual void PlayAnimation(CarAvatarAnimation animation) { _animation = animation; }

protected:
    CarAvatarAnimation CurrentAnimation() const { return _animation; }

private:
    void OnUpdate() override;

    // `_turning` contains the wheels, which only turn while the car drives. `_waving` contains parts that wave in the
    // wind, more strongly while the car drives.
    std::vector<stage::Ref<stage::RectTransform>> _turning, _waving;
    float _degreesPerSecond = 540;
    float _waved = 0;
    CarAvatarAnimation _animation = CarAvatarAnimation::none;

    STAGE_DESCRIBE(CarAddonView, (BaseView<>), _turning, _waving, _degreesPerSecond)
};

// A slot of the car, which holds one part.
struct CarViewAddonSlot {
    std::string SlotId;
    stage::Ref<stage::RectTransform> Container;
    // The car's own part, which is visible while the slot is empty. May be null.
    stage::Ref<CarAddonView> Default;
    // Marks an empty slot in the garage. Pressing it offers the parts that fit there. May be null.
    stage::Ref<ExtendedButton> Marker;

    // The template that was requested last. Until it is loaded, `Addon` is still the part that was there before.
    std::string AssetName;
    stage::Ref<CarAddonView> Addon;

    STAGE_DESCRIBE(CarViewAddonSlot, (), SlotId, Container, Default, Marker)
};

class CarAvatarView final : public CarAddonView {
public:
    const std::vector<CarViewAddonSlot>& Addons() const { return _addons; }

    // Sets which template the slot should show. Returns false if the slot already shows or loads this template, or if
    // there is no such slot.
    bool Expect(const std::string& slotId, const std::string& assetName);
    bool Expects(const std::string& slotId, const std::string& assetName) const;
    void AttachAddon(const std::string& slotId, CarAddonView& addon);
    void ClearSlot(const std::string& slotId);
    // Shows or hides the markers of the empty slots.
    void EnableAddonMarkers(bool isEnabled) { _addonMarkers->SetActive(isEnabled); }

    // Shows this driver or, if it is nullopt, the player.
    void SetDriver(const std::optional<PlayerPicture>& driver);
    void PlayAnimation(CarAvatarAnimation animation) override;
    // Plays a short animation after a part was put on or taken off.
    void Dip(const std::string& slotId);
    // Puts the car in the middle of `place`, and scales it to the same width. Stops the animation that Dip has started.
    void PlaceIn(stage::RectTransform& place);

private:
    CarViewAddonSlot* Find(const std::string& slotId);

    std::vector<CarViewAddonSlot> _addons;
    stage::Ref<stage::Object> _addonMarkers;
    stage::Ref<ProfilePictureView> _driver;

    STAGE_DESCRIBE(CarAvatarView, (CarAddonView), _addons, _addonMarkers, _driver)
};

}  // namespace Engine
