// The season pass: a road with a prize at each level. Points from all parts of the game move the player along the road.
// Some prizes need a pass, which can be bought. When the season ends, the prizes that are left are sent in a letter.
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
    // The first level with prizes.
    int StartLevelIndex = 1;
    STAGE_DESCRIBE(HighwayPassConfig, (BaseFeatureConfig), StartLevelIndex)
};

class HighwayPassFeature final : public BaseFeature {
public:
    using Lane = HWPDLRewardLayer;

    // Raised when points, claims or passes of the current season change, and when a season begins or ends.
    // CurrentSeason may be another object then.
    stage::Event<> OnActiveSeasonUpdated;

    // Whether the season pass is available to the player. False below GetMinimalLevel.
    bool IsEnabled() const;
    int GetMinimalLevel() const;
    // Null until a season has been fetched.
    const std::shared_ptr<HighwayPassSeason>& CurrentSeason() const { return _season; }
    // Whether the season can be shown.
    bool IsCurrentSeasonLoaded() const { return _season && _season->Configuration; }
    // Milliseconds; 0 if the season is over, or if there is none.
    std::int64_t TimeLeft() const;

    // Fetches the current season, for example each time the lobby opens. Announces it the first time.
    void FetchActiveSeason(ResultCallback onComplete = {});

    // Called when points or a pass arrive in the inventory.
    void OnDepositedHighwayPassPoints(const pellavo::ItemCurrency& points);
    void OnDepositedPass(Lane lane, const pellavo::Item& pass);

    void ClaimReward(int level, Lane lane, RewardCallback onComplete);
    // Claims all prizes that are left, even if the season is over.
    void ClaimRemainingRewards(const std::shared_ptr<HighwayPassSeason>& season, RewardCallback onComplete);

    void ShowMainPopup(bool showPurchasePopup = false, ResultCallback onShowComplete = {});
    void CloseHwpPopup();
    void ShowPurchasePopup();
    // Shows a pass that was just bought. Its lane opens once the player has taken the pass.
    void ShowPurchasedPass(std::shared_ptr<PendingReward> pass, Lane lane);
    // Tells the player that the season named in the letter has ended. The popup waits until the player is in the lobby.
    void HandleSeasonEnd(const MailMessage& letter, bool hasRewards, ResultCallback onComplete);

    // Explains the main popup to players who see it for the first time.
    void OnHighwayPassPopupLoadedOrUpdated(
        stage::Ref<stage::RectTransform> activateButton, stage::Ref<stage::RectTransform> firstClaimTarget);

    // Replaces the current season in tests.
    void Install(std::shared_ptr<HighwayPassSeason> season) { _season = std::move(season); }

private:
    static constexpr int NoPopup = -1;
    using SeasonCallback =
        std::function<void(const Result<>& result, const std::shared_ptr<HighwayPassSeason>& season)>;

    void Initialize() override;
    void OnDispose() override;

    // Fetches the season with this id, or the current season if the id is empty.
    void Load(const std::string& seasonId, SeasonCallback onLoaded);
    void FindShopPacks(HighwayPassSeason& season) const;
    void LoadConfiguration(const std::shared_ptr<HighwayPassSeason>& season, SeasonCallback onLoaded);
    void AnnounceSeason();
    // When the season ends, closes its popup, and then fetches the next season.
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
