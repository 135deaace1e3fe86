// The loyalty programme: who keeps coming rises from tier to tier, each with better bonuses. Who stays away for a month
// loses some of his points again, so the server is asked whenever that may have happened.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "framework/core/base_config.h"
#include "framework/core/base_feature.h"
#include "framework/core/questions.h"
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

// What a dollar brings from this price on.
struct LspPerRealMoneyPurchaseConfig {
    float _realMoney = 0;
    int _lsp = 0;
    STAGE_DESCRIBE(LspPerRealMoneyPurchaseConfig, (), _realMoney, _lsp)
};

class LoyaltyFeatureConfig final : public BaseFeatureConfig {
public:
    // From the cheapest on.
    std::vector<LspPerRealMoneyPurchaseConfig> _lspPerRealMoneyPurchaseConfigs;
    STAGE_DESCRIBE(LoyaltyFeatureConfig, (BaseFeatureConfig), _lspPerRealMoneyPurchaseConfigs)
};

struct LoyaltyFAQData {
    std::string Question, Description;
};

class LoyaltyFeature final : public BaseFeature {
public:
    stage::Event<> OnChanged;

    int StatusPoints = 0;

    // Below its level the programme shows nowhere.
    bool IsOpen() const;

    const LoyaltyTierData& CurrentStatusData() const { return GetStatusDataByPoints(StatusPoints); }
    const LoyaltyTierData& GetStatusDataByPoints(int points) const { return _data->TierOf(points); }
    // The highest tier is followed by itself.
    const LoyaltyTierData& GetNextStatusDataFrom(const LoyaltyTierData& target) const {
        return _data->TierAfter(target);
    }
    const std::shared_ptr<const Engine::LoyaltyData>& LoyaltyData() const { return _data; }
    const std::vector<LoyaltyFAQData>& FAQData() const { return _faq; }
    // Milliseconds since 1970; 0 when there is nothing to lose.
    std::int64_t StatusShieldExpiresAt() const { return _statusShieldExpiresAt; }
    // The latest safety point has held him.
    bool SafetyPointExhausted() const { return _safetyPointExhausted; }
    // His letters to the support are read first.
    bool PremiumSupport() const;

    // At every connection.
    void FetchLoyalty(ResultCallback onComplete);

    // What a purchase for money earns now.
    int LspByShopPack(const IShopPack& shopPack) const;
    // The tiers and safety points that a purchase or a round has brought.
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
    // So that he hears of it when an absence has cost him some.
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
    Questions _questions;
    TimerPtr _timer, _reminderTimer;
};

}  // namespace Engine
