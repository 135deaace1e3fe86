// Tiers: groups of levels, each with bonuses of its own.
#pragma once

#include <string>

#include "framework/core/base_feature.h"
#include "framework/core/socket_service.h"
#include "framework/engine.h"
#include "stage/core/ordered_map.h"

namespace pellavo {
class LevelTier;
class PlayerStateChange;
}  // namespace pellavo

namespace Engine {

struct LevelTierModel {
    struct LevelTierDisplayContext {
        int ShopCurrencyBonusAmountPct = 0;
        int DailySpinBonusAmountPct = 0;
        int DailyBingoCreditsBonusAmount = 0;
        int DailyCoinsBonusAmount = 0;
        int GiftReceiveLimitBonusAmount = 0;
        int GiftSendLimitBonusAmount = 0;
        int ShadowTierUnlocked = 0;
    };

    LevelTierModel() = default;
    explicit LevelTierModel(const pellavo::LevelTier& row);

    int Id = 0;
    int MinLevel = 0;
    std::string TextureName;
    std::string Name;
    LevelTierDisplayContext DisplayContext;
};

class LevelTierFeature final : public BaseFeature {
public:
    // Passes the new tier and the one below it, which is null for the lowest tier.
    stage::Event<const LevelTierModel&, const LevelTierModel*> OnLevelTierChanged;

    // Loads the tiers. Called after each sign-in. Pointers to the previous tiers become invalid, so other code must not
    // keep any.
    void Init(const ResultCallback& onComplete = {});

    // Shows the popup about the player's current tier again.
    void ShowCurrentTier() const;

    // The id of the player's tier. 0 if it isn't known yet.
    int CurrentTierId() const { return _currentTierId; }

    // These return null if there is no such tier.
    const LevelTierModel* TryGetLevelTier(int userLevel) const;
    const LevelTierModel* TryGetCurrentLevelTier() const;
    const LevelTierModel* TryGetNextLevelTier() const;
    const LevelTierModel* TryGetTierModelByTierId(int tierId) const { return _levelTiers.Find(tierId); }

private:
    void Initialize() override;
    void OnPlayerStateChange(const ApiResponse<pellavo::PlayerStateChange>& push);
    void ShowPopup(const LevelTierModel& reached, const LevelTierModel* previous) const;

    stage::OrderedMap<int, LevelTierModel> _levelTiers;
    int _currentTierId = 0;
};

}  // namespace Engine
