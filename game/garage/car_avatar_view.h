// A car on the screen. Its template, "garage/Car", has places for what it wears; a part is a template that fits all
// cars.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/garage/car_avatar.h"
#include "stage/screen/image.h"

namespace Engine {

// Whatever is put on a car, and the car itself.
class CarAddonView : public BaseView<> {
public:
    virtual void PlayAnimation(CarAvatarAnimation animation) { _animation = animation; }

protected:
    CarAvatarAnimation CurrentAnimation() const { return _animation; }

private:
    void OnUpdate() override;

    // On the street the wheels turn, and what is in the wind waves; standing, it only stirs.
    std::vector<stage::Ref<stage::RectTransform>> _turning, _waving;
    float _degreesPerSecond = 540;
    float _waved = 0;
    CarAvatarAnimation _animation = CarAvatarAnimation::none;

    STAGE_DESCRIBE(CarAddonView, (BaseView<>), _turning, _waving, _degreesPerSecond)
};

// Where one part goes.
struct CarViewAddonSlot {
    std::string SlotId;
    stage::Ref<stage::RectTransform> Container;
    // What the car shows there by itself.
    stage::Ref<CarAddonView> Default;
    // In the garage: press it to fill the place.
    stage::Ref<ExtendedButton> Marker;

    // The template that was asked for last, and what hangs there meanwhile.
    std::string AssetName;
    stage::Ref<CarAddonView> Addon;

    STAGE_DESCRIBE(CarViewAddonSlot, (), SlotId, Container, Default, Marker)
};

class CarAvatarView final : public CarAddonView {
public:
    const std::vector<CarViewAddonSlot>& Addons() const { return _addons; }

    // False when it is there or on its way already.
    bool Expect(const std::string& slotId, const std::string& assetName);
    bool Expects(const std::string& slotId, const std::string& assetName) const;
    void AttachAddon(const std::string& slotId, CarAddonView& addon);
    void ClearSlot(const std::string& slotId);
    // Places that are empty are marked.
    void EnableAddonMarkers(bool isEnabled) { _addonMarkers->SetActive(isEnabled); }

    // Without one, the player himself.
    void SetDriver(const std::optional<PlayerPicture>& driver);
    void PlayAnimation(CarAvatarAnimation animation) override;
    // Something new has been put on.
    void Dip(const std::string& slotId);
    // As large as the place, and at rest.
    void StandIn(stage::RectTransform& place);

private:
    CarViewAddonSlot* Find(const std::string& slotId);

    std::vector<CarViewAddonSlot> _addons;
    stage::Ref<stage::Object> _addonMarkers;
    stage::Ref<ProfilePictureView> _driver;

    STAGE_DESCRIBE(CarAvatarView, (CarAddonView), _addons, _addonMarkers, _driver)
};

}  // namespace Engine
