// Tells the player that they have reached a level, and what they get for it.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace pellavo {
class Level;
}  // namespace pellavo

namespace Engine {

class UserLevelUpPopupView;

struct UserLevelPopupData {
    int Level = 0;
    pellavo::Items Rewards;
    // Loyalty points from the round in which the player reached the level.
    int LspGained = 0;
    int CurrentLoyaltyLevel = 0;
    // Whether the daub alert was free up to this level, so that the player has to buy it from now on.
    bool EndsFreeDaubAlert = false;
};

class UserLevelUpPopupController final : public BasePopupController<UserLevelUpPopupView, const UserLevelPopupData> {
public:
    std::string DefaultAssetName() const override { return "UserLevelUpPopup"; }

private:
    void OnViewLoaded() override;
    void OnOkClicked();
};

}  // namespace Engine
