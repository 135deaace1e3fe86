// Shows the bonuses of the player's level and loyalty tiers, and those of the next tiers.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace Engine {

class LevelTierLoyaltyBonusPopupView;

enum class LevelTierLoyaltyBonusType { ShopBonus, VcBonus, DailySpinBonus, GoldenSpinBonus };

class LevelTierLoyaltyBonusPopupController final : public BasePopupController<LevelTierLoyaltyBonusPopupView> {
public:
    std::string DefaultAssetName() const override { return "LevelTierLoyaltyBonusPopup"; }
    void Init(LevelTierLoyaltyBonusType bonusType) { _bonusType = bonusType; }

private:
    void OnViewLoaded() override;
    void ShowLevelTiers();
    void ShowLoyaltyTiers();

    LevelTierLoyaltyBonusType _bonusType = LevelTierLoyaltyBonusType::ShopBonus;
};

}  // namespace Engine
