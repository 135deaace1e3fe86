// The loyalty programme: players rise from tier to tier while they keep playing, and each tier has better bonuses.
// Players who earn no points for a month lose some, so the client fetches the points again whenever that may have
// happened.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "framework/core/base_config.h"
#include "framework/core/base_feature.h"
#include "framework/core/request_tracker.h"
#include "framework/core/socket_service.h"
#include "framework/core/timer_service.h"
#include "framework/engine.h"
#include "framework/ui/popups/popup_options.h"
#include "game/loyalty/loyalty_data.h"

namespace pellavo {
class GameContent;
class GameSummaryResponse;
class LoyaltyProgramFetchResponse;
class ShopPurchaseConsume;
}  // namespace pellavo

namespace Engine {

class IShopPack;

// The status points for each dollar, for purchases that cost at least `_realMoney` dollars. Players in higher tiers get
// a multiple of them.
struct LspPerRealMoneyPurchaseConfig {
    float _realMoney = 0;
    int _lsp = 0;
    STAGE_DESCRIBE(LspPerRealMoneyPurchaseConfig, (), _realMoney, _lsp)
};

class LoyaltyFeatureConfig final : public BaseFeatureConfig {
public:
    // The points for purchases, sorted by price, the lowest first.
    std::vector<LspPerRealMoneyPurchaseConfig> _lspPerRealMoneyPurchaseConfigs;
    STAGE_DESCRIBE(LoyaltyFeatureConfig, (BaseFeatureConfig), _lspPerRealMoneyPurchaseConfigs)
};

struct LoyaltyFAQData {
    std::string Question, Description;
};

class LoyaltyFeature final : public BaseFeature {
public:
    stage::Event<> OnChanged;
    // Raised when the player has reached a new tier. The popup that announces it may still be waiting for its turn.
    stage::Event<> OnTierReached;

    int StatusPoints = 0;

    // Whether the player has reached the level at which the programme opens. Until then, the loyalty button is hidden.
    bool IsOpen() const;

    const LoyaltyTierData& CurrentStatusData() const { return GetStatusDataByPoints(StatusPoints); }
    const LoyaltyTierData& GetStatusDataByPoints(int points) const { return _data->TierOf(points); }
    // Returns the tier after `target`, or `target` itself if it is the highest tier.
    const LoyaltyTierData& GetNextStatusDataFrom(const LoyaltyTierData& target) const {
        return _data->TierAfter(target);
    }
    const std::shared_ptr<const Engine::LoyaltyData>& LoyaltyData() const { return _data; }
    const std::vector<LoyaltyFAQData>& FAQData() const { return _faq; }
    // When the player's points stop being safe, in milliseconds since 1970. 0 if there is nothing to lose.
    std::int64_t StatusShieldExpiresAt() const { return _statusShieldExpiresAt; }
    // Whether the player's points have fallen to their latest safety point, which has stopped the fall.
    bool SafetyPointExhausted() const { return _safetyPointExhausted; }
    // Whether customer support answers this player before others.
    bool PremiumSupport() const;

    // Called after each sign-in.
    void FetchLoyalty(ResultCallback onComplete);

    // The status points that the player would earn by buying this pack now. 0 if it costs no real money, or if the
    // programme isn't open to the player yet.
    int LspByShopPack(const IShopPack& shopPack) const;
    // Adds the points of a purchase immediately. The player learns of a new tier only when they open the parcel with
    // the purchase.
    void CountPurchase(const pellavo::ShopPurchaseConsume& purchase);
    // Shows a popup if the player has reached a new tier or earned a safety point, by a purchase or in a round.
    void ShowAchievedLoyalty(const pellavo::ShopPurchaseConsume& purchase);
    void ShowAchievements(int previousPoints, int newPoints, PopupDisplayMode displayMode = PopupDisplayMode::Regular,
        std::int16_t priorityOffset = 0);

    void ShowInfoPopup(PopupDisplayMode displayMode, bool waitsForBreak = false);
    void ShowFAQPopup();

private:
    void Initialize() override;
    void OnDispose() override { StopTimers(); }
    void OnGameContentLoaded(const pellavo::GameContent& content);

    void RefreshData();
    void Fetch(ResultCallback onComplete);
    void OnFetched(const pellavo::LoyaltyProgramFetchResponse& answer);
    void WatchShield();
    void RefreshIn(std::int64_t milliseconds, TimerPtr& timer);
    void StopTimers();
    // Saves the points, so that the player can be told if they have lost some while they were away.
    void SetLastState(int points);
    void ShowAfterRound(const pellavo::GameSummaryResponse& summary);
    void ShowProgress(const char* popup, int from, int to, PopupDisplayMode displayMode, std::int16_t priority = 0);

    std::shared_ptr<const LoyaltyFeatureConfig> _config;
    std::shared_ptr<const Engine::LoyaltyData> _data = std::make_shared<Engine::LoyaltyData>();
    std::vector<LoyaltyFAQData> _faq;
    int _unlockLevel = 0;

    std::int64_t _statusShieldExpiresAt = 0;
    bool _safetyPointExhausted = false;
    int _lastPoints = 0;
    RequestTracker _requestTracker;
    TimerPtr _timer, _reminderTimer;
};

}  // namespace Engine
