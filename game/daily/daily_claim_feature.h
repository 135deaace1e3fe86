// What the hall has for the player every day: coins and credits at the box office, a turn of the daily wheel, and a day
// of the calendar. And the golden wheel, which turns as often as he has tokens. The server says when each is due.
//
// What there is to win is written in practice/daily.json.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "framework/core/base_config.h"
#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/engine.h"
#include "game/inventory/pending_reward.h"

namespace pellavo {
class DailyClaimFetchResponse;
class DailyClaimFetchResponse_DailyCalendar;
class SharedDailyClaim;
}  // namespace pellavo

namespace Engine {

class DailyClaimInfoPopupController;
enum class LevelTierLoyaltyBonusType;

class DailyClaimConfig final : public BaseFeatureConfig {
public:
    // What everybody gets at least.
    std::int64_t DefaultDailyCoins = 0;
    std::int64_t DefaultDailyBingoCredits = 40;
    STAGE_DESCRIBE(DailyClaimConfig, (BaseFeatureConfig), DefaultDailyCoins, DefaultDailyBingoCredits)
};

// When what is due next. Milliseconds since 1970.
struct DailyClaimData {
    std::int64_t NextVcClaimAt = 0;
    std::int64_t NextSpinAt = 0;
    std::int64_t NextDailyClaimAt = 0;
    // Then the calendar begins anew.
    std::int64_t NextDailyRetentionLossAt = 0;
    // Counted from 1.
    int NextDailyClaimDay = 1;
};

// What the next claim gives, and where it comes from.
struct DailyClaimVcData {
    std::int64_t DefaultCoins = 0, DefaultCredits = 0;
    std::int64_t LevelBonusCoins = 0, LevelBonusCredits = 0;
    std::int64_t LoyaltyBonusCoins = 0, LoyaltyBonusCredits = 0;
    std::int64_t CollectionBonusCoins = 0, CollectionBonusCredits = 0;
    std::int64_t FinalCoins = 0, FinalCredits = 0;
};

enum class DailyClaimState { DailyClaimVc, DailySpin, GoldenSpin };

// One slice of a wheel. Counted from 1, from the top, clockwise.
struct SpinData {
    int Slice = 0;
    std::shared_ptr<const pellavo::Items> Prize;
};

struct WheelOfFortuneData {
    std::vector<SpinData> Spins;
    Engine::DailyClaimState DailyClaimState = Engine::DailyClaimState::DailySpin;

    // Nothing for a slice that the wheel does not have.
    const pellavo::Items* FindPrize(int slice) const;
};

// Where the server lets a wheel stop.
struct SpinResponse {
    // Counted from 0.
    int RolledIndex = 0;
    // With all bonuses.
    std::int64_t FinalAmount = 0;
    std::shared_ptr<PendingReward> Reward;
};
using SpinCallback = ResultCallbackOf<SpinResponse>;

class DailyClaimFeature final : public BaseFeature {
public:
    stage::Event<const DailyClaimData&> OnDailyClaimUpdated;

    // At every connection.
    void Init(ResultCallback onComplete);
    // Before the popup opens. Without an answer the wheel stays as it was.
    void FetchGoldenSpin(ResultCallback onComplete);

    // Nothing until the player's level brings daily rewards.
    const DailyClaimData* Data() const { return _data.get(); }
    const pellavo::DailyClaimFetchResponse_DailyCalendar& DailyCalendar() const;
    const WheelOfFortuneData& DailyWheel() const { return _dailyWheel; }
    // Empty before it was fetched.
    const WheelOfFortuneData& GoldenWheel() const { return _goldenWheel; }
    // Sells a token.
    const std::string& GoldenShopPack() const { return _goldenShopPack; }
    DailyClaimVcData GetDailyClaimVcData() const;
    // Below 1 it is due.
    std::int64_t MillisecondsUntil(std::int64_t time) const;

    // From anywhere: the lobby comes first.
    void ShowDailyClaim(const ResultCallback& onComplete = {});
    void ShowDailyClaimInfoPopup(LevelTierLoyaltyBonusType bonusType);
    // Whoever has left the lobby meanwhile has his prize without a show.
    void ShowSpinRewardPopup(
        const SpinResponse& spin, const WheelOfFortuneData& wheel, std::function<void()> onClaim) const;

    // Each calls back once. Without a reward it was refused or lost.
    void ClaimDailyVc(RewardCallback onClaim);
    void ClaimDailyClaim(RewardCallback onClaim);
    void ClaimDailySpin(SpinCallback onClaim);
    // Takes a token.
    void ClaimGoldenSpin(SpinCallback onClaim);

private:
    void Initialize() override;
    void OnFetched(const std::shared_ptr<const pellavo::DailyClaimFetchResponse>& answer);
    // A claim can move what is due further away, never nearer.
    void Update(const pellavo::SharedDailyClaim& dailyClaim);
    void ShowDailyClaimPopup(const ResultCallback& onComplete) const;

    std::shared_ptr<const DailyClaimConfig> _config;
    std::shared_ptr<const pellavo::DailyClaimFetchResponse> _answer;
    std::unique_ptr<DailyClaimData> _data;
    WheelOfFortuneData _dailyWheel, _goldenWheel;
    std::string _goldenShopPack;
    std::weak_ptr<DailyClaimInfoPopupController> _infoPopup;
};

}  // namespace Engine
