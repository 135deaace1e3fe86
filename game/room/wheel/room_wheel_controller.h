#pragma once

#include <map>
#include <memory>
#include <string>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"

namespace stage {
class Sprite;
}

namespace Engine {

class PackageView;
class PendingReward;
class RoomWheelView;

// Controls the wheel of fortune in the room's panel. The server chooses the prize. This class turns the wheel to the
// prize, and adds it to the player's balance.
class RoomWheelController final : public BaseViewController<RoomWheelView> {
public:
    std::string DefaultAssetName() const override { return "RoomWheel"; }
    void Choose(bool isHigh);

private:
    void OnViewLoaded() override;
    void FillSlices();
    void LoadIcons();
    void OnToggleWheel(bool isHigh);
    void UpdateWheelPrice();
    void OnSpinBtnClick();
    void StopAt(int slice, std::shared_ptr<PendingReward> reward);
    void ShowPrize(const std::shared_ptr<PendingReward>& reward);
    void Collect(const std::shared_ptr<PendingReward>& reward);

    std::string _wheelType;
    // The icon of each wheel's free spins, by the wheel's type, and the icon of credits.
    std::map<std::string, std::shared_ptr<const stage::Sprite>> _currencyIcons;
    std::shared_ptr<const stage::Sprite> _defaultCurrencyIcon;
    stage::Subscription _spinTarget;
    // Shows the prize of the last spin until the player has collected it.
    stage::Ref<PackageView> _prize;
};

}  // namespace Engine
