// The daily rewards: coins and credits at the box office, a spin of the daily wheel, and a day of the calendar. There
// is also the golden wheel, which takes a token for each spin. The server says when each reward is due.
//
// practice/daily.json lists the prizes of the wheels and of the calendar.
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
    // What the box office pays every player, before bonuses.
    std::int64_t DefaultDailyCoins = 0;
    std::int64_t DefaultDailyBingoCredits = 40;
    STAGE_DESCRIBE(DailyClaimConfig, (BaseFeatureConfig), DefaultDailyCoins, DefaultDailyBingoCredits)
};

// When each reward is due next, in milliseconds since 1970.
struct DailyClaimData {
    std::int64_t NextVcClaimAt = 0;
    std::int64_t NextSpinAt = 0;
    std::int64_t NextDailyClaimAt = 0;
    // If the player hasn't claimed the next day's reward by this time, the calendar starts again with day 1.
    std::int64_t NextDailyRetentionLossAt = 0;
    // Counted from 1.
    int NextDailyClaimDay = 1;
};

// The amounts that the box office pays next: the basic amounts, the bonuses, and the sums.
struct DailyClaimVcData {
    std::int64_t DefaultCoins = 0, DefaultCredits = 0;
    std::int64_t LevelBonusCoins = 0, LevelBonusCredits = 0;
    std::int64_t LoyaltyBonusCoins = 0, LoyaltyBonusCredits = 0;
    std::int64_t CollectionBonusCoins = 0, CollectionBonusCredits = 0;
    std::int64_t FinalCoins = 0, FinalCredits = 0;
};

enum class DailyClaimState { DailyClaimVc, DailySpin, GoldenSpin };

// A slice of a wheel. Slices are counted clockwise, from 1 at the top.
struct SpinData {
    int Slice = 0;
    std::shared_ptr<const pellavo::Items> Prize;
};

struct WheelOfFortuneData {
    std::vector<SpinData> Spins;
    Engine::DailyClaimState DailyClaimState = Engine::DailyClaimState::DailySpin;

    // Null if the wheel has no such slice.
    const pellavo::Items* FindPrize(int slice) const;
};

// What the server has rolled for a spin.
struct SpinResponse {
    // The slice, counted from 0, unlike SpinData::Slice.
    int RolledIndex = 0;
    // The amount of the prize with all bonuses.
    std::int64_t FinalAmount = 0;
    std::shared_ptr<PendingReward> Reward;
};
using SpinCallback = ResultCallbackOf<SpinResponse>;

class DailyClaimFeature final : public BaseFeature {
public:
    stage::Event<const DailyClaimData&> OnDailyClaimUpdated;

    // Fetches the daily rewards. Called after each sign-in.
    void Init(ResultCallback onComplete);
    // Fetches the golden wheel, before its popup opens. If that fails, the wheel stays as it was.
    void FetchGoldenSpin(ResultCallback onComplete);

    // Null until the daily rewards have been fetched, and while the player's level is too low for them.
    const DailyClaimData* Data() const { return _data.get(); }
    const pellavo::DailyClaimFetchResponse_DailyCalendar& DailyCalendar() const;
    const WheelOfFortuneData& DailyWheel() const { return _dailyWheel; }
    // Empty until it has been fetched.
    const WheelOfFortuneData& GoldenWheel() const { return _goldenWheel; }
    // The id of the pack that sells a token for the golden wheel.
    const std::string& GoldenShopPack() const { return _goldenShopPack; }
    DailyClaimVcData GetDailyClaimVcData() const;
    // Milliseconds until this time by the server's clock. Less than 1 if the time has passed.
    std::int64_t MillisecondsUntil(std::int64_t time) const;

    // Shows the daily rewards. Goes to the lobby first if the player is elsewhere.
    void ShowDailyClaim(const ResultCallback& onComplete = {});
    void ShowDailyClaimInfoPopup(LevelTierLoyaltyBonusType bonusType);
    // Shows the prize of a spin, and calls `onClaim` when the player has it. If the player has left the lobby, shows
    // nothing and calls `onClaim` immediately.
    void ShowSpinRewardPopup(
        const SpinResponse& spin, const WheelOfFortuneData& wheel, std::function<void()> onClaim) const;

    // Each claim calls back once. There is no reward if the server has refused or not answered.
    void ClaimDailyVc(RewardCallback onClaim);
    void ClaimDailyClaim(RewardCallback onClaim);
    void ClaimDailySpin(SpinCallback onClaim);
    // Spins the golden wheel, which costs the player a token.
    void ClaimGoldenSpin(SpinCallback onClaim);

private:
    void Initialize() override;
    void OnFetched(const std::shared_ptr<const pellavo::DailyClaimFetchResponse>& answer);
    // Stores the times at which the rewards are due next. Ignores a due time that is earlier than the stored one.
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
