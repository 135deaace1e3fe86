// The popups of the loyalty programme: they say what the player's status is, and how it has changed.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/loyalty/loyalty_data.h"

namespace Engine {

class LoyaltyFAQPopupView;
class LoyaltyInfoPopupView;
class LoyaltyPopupView;

// The templates of the popups.
constexpr const char* LoyaltyInfoPopup = "LoyaltyInfoPopup";
constexpr const char* LoyaltyReachTierPopup = "LoyaltyReachTierPopup";
constexpr const char* LoyaltyReachMilestonePopup = "LoyaltyReachMilestonePopup";
constexpr const char* LoyaltyRunoutPopup = "LoyaltyRunoutPopup";
constexpr const char* LoyaltyRemindPopup = "LoyaltyRemindPopup";

struct LoyaltyProgress {
    const char* Popup = LoyaltyReachTierPopup;
    std::shared_ptr<const LoyaltyData> Programme = std::make_shared<LoyaltyData>();
    // The progress bar moves between these status points. `To` is what the player has now.
    int From = 0;
    int To = 0;
    // Whether the player's points have fallen to their latest safety point, which has stopped the fall.
    bool IsExhausted = false;
    // When the player's points stop being safe, in milliseconds since 1970.
    std::int64_t ShieldExpiresAt = 0;

    const LoyaltyTierData& Tier() const { return Programme->TierOf(To); }
};

// Says that the player has reached a new tier or a safety point, or that points are lost or soon will be.
class LoyaltyPopupController final : public BasePopupController<LoyaltyPopupView, const LoyaltyProgress> {
public:
    std::string DefaultAssetName() const override { return Data() ? Data()->Popup : LoyaltyReachTierPopup; }

private:
    void OnViewLoaded() override;
    void ShowBonuses();
};

// Compares all tiers in a table.
class LoyaltyInfoPopupController final : public BasePopupController<LoyaltyInfoPopupView, const LoyaltyProgress> {
public:
    std::string DefaultAssetName() const override { return LoyaltyInfoPopup; }

private:
    void OnViewLoaded() override;
    void ShowTiers();
    void ShowTimeLeft();
};

class LoyaltyFAQPopupController final : public BasePopupController<LoyaltyFAQPopupView> {
public:
    std::string DefaultAssetName() const override { return "LoyaltyFAQPopup"; }

private:
    void OnViewLoaded() override;
};

}  // namespace Engine
