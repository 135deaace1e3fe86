// Tells the player that he has reached a level, and what that is worth.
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
    // Of the loyalty programme, in the round that brought the level.
    int LspGained = 0;
    int CurrentLoyaltyLevel = 0;
    // From now on he has to buy it.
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
