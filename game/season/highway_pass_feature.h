// The season pass. Points that the player gains anywhere drive him along the road of the season that runs; at its
// levels prizes wait, some of them behind passes that can be bought. What he leaves lying comes back with a letter.
#pragma once

#include <functional>
#include <memory>
#include <set>
#include <string>

#include "framework/core/base_config.h"
#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/core/timer_service.h"
#include "framework/engine.h"
#include "game/inventory/joint_claims.h"
#include "game/season/highway_pass_season.h"

namespace pellavo {
class Item;
class ItemCurrency;
}  // namespace pellavo

namespace Engine {

class PendingReward;
struct MailMessage;

class HighwayPassConfig final : public BaseFeatureConfig {
public:
    // The first level that holds prizes.
    int StartLevelIndex = 1;
    STAGE_DESCRIBE(HighwayPassConfig, (BaseFeatureConfig), StartLevelIndex)
};

class HighwayPassFeature final : public BaseFeature {
public:
    using Lane = HWPDLRewardLayer;

    // Points, claims and passes of the season that runs, and another season. Whoever shows one reads it anew then.
    stage::Event<> OnActiveSeasonUpdated;

    // Not below its level.
    bool IsEnabled() const;
    int GetMinimalLevel() const;
    // Nothing before it has been loaded.
    const std::shared_ptr<HighwayPassSeason>& CurrentSeason() const { return _season; }
    // It can be shown.
    bool IsCurrentSeasonLoaded() const { return _season && _season->Configuration; }
    // Milliseconds; 0 when it is over, or none is loaded.
    std::int64_t TimeLeft() const;

    // Whenever the player comes into the lobby. A new season raises its curtain once.
    void FetchActiveSeason(ResultCallback onComplete = {});

    // What the inventory got.
    void OnDepositedHighwayPassPoints(const pellavo::ItemCurrency& points);
    void OnDepositedPass(Lane lane, const pellavo::Item& pass);

    void ClaimReward(int level, Lane lane, RewardCallback onComplete);
    // Of a season that is over, too.
    void ClaimRemainingRewards(const std::shared_ptr<HighwayPassSeason>& season, RewardCallback onComplete);

    void ShowMainPopup(bool showPurchasePopup = false, ResultCallback onShowComplete = {});
    void CloseHwpPopup();
    void ShowPurchasePopup();
    // Its lane opens when he has taken it.
    void ShowPurchasedPass(std::shared_ptr<PendingReward> pass, Lane lane);
    // By a letter. It waits until the player is in the lobby.
    void HandleSeasonEnd(const MailMessage& letter, bool hasRewards, ResultCallback onComplete);

    // What the main popup tells those who see it for the first time.
    void OnHighwayPassPopupLoadedOrUpdated(
        stage::Ref<stage::RectTransform> activateButton, stage::Ref<stage::RectTransform> firstClaimTarget);

    // For tests: a season of their own.
    void Install(std::shared_ptr<HighwayPassSeason> season) { _season = std::move(season); }

private:
    static constexpr int NoPopup = -1;
    using SeasonCallback =
        std::function<void(const Result<>& result, const std::shared_ptr<HighwayPassSeason>& season)>;

    void Initialize() override;
    void OnDispose() override;

    // An empty id stands for the season that runs.
    void Load(const std::string& seasonId, SeasonCallback onLoaded);
    void FindShopPacks(HighwayPassSeason& season) const;
    void LoadConfiguration(const std::shared_ptr<HighwayPassSeason>& season, SeasonCallback onLoaded);
    void RaiseCurtain();
    // Its popup closes with it, and then the next one is asked for.
    void WatchEnd();
    void Claim(const pellavo::HighwayPassClaimRewardsRequest& request, std::shared_ptr<HighwayPassSeason> season,
        RewardCallback onComplete);
    void InviteToBuyLanes();
    void ShowTutorial(const std::string& tooltipId, stage::Ref<stage::RectTransform> target);

    std::shared_ptr<const HighwayPassConfig> _config;
    std::shared_ptr<HighwayPassSeason> _season;
    JointClaims<> _claims;
    int _mainPopupId = NoPopup;
    stage::Subscription _invitation;
    TimerPtr _end;
    std::set<std::string> _shownTutorials;
};

}  // namespace Engine
