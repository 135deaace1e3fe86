// The loyalty programme: who keeps coming rises from tier to tier, each with better bonuses.
#pragma once

#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/engine.h"

namespace pellavo {
class GameContent;
class LoyaltyProgram_Tier;
class ShopPurchaseConsume;
}  // namespace pellavo

namespace Engine {

class IShopPack;

struct LoyaltyTierData {
    std::string Name;
    // Counted from 0.
    int Level = 0;
    // Status points with which it begins.
    int PointsMin = 0;
    // Its bonuses. Nothing before the game has its content.
    const pellavo::LoyaltyProgram_Tier* Tier = nullptr;
};

class LoyaltyFeature final : public BaseFeature {
public:
    stage::Event<> OnChanged;

    // So far nobody has gained any.
    int StatusPoints = 0;

    const LoyaltyTierData& CurrentStatusData() const { return GetStatusDataByPoints(StatusPoints); }
    const LoyaltyTierData& GetStatusDataByPoints(int points) const;
    // The highest tier is followed by itself.
    const LoyaltyTierData& GetNextStatusDataFrom(const LoyaltyTierData& target) const;
    // His letters to the support are read first.
    bool PremiumSupport() const;

    // What a purchase for money earns.
    int LspByShopPack(const IShopPack&) const { return 0; }
    // The tiers that a purchase has brought.
    void ShowAchievedLoyalty(const pellavo::ShopPurchaseConsume&) {}

private:
    void Initialize() override;
    void OnGameContentLoaded(const pellavo::GameContent& content);

    // From the lowest to the highest; there is always one.
    std::vector<LoyaltyTierData> _tiers{LoyaltyTierData()};
};

}  // namespace Engine
