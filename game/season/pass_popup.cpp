/*
 * Fills the main popup from the feature's current season and redraws it when the season is
 * updated. OnViewLoaded sets the title, timer and info button once, then builds the road and only
 * after that subscribes Refresh, so a redraw doesn't meet an unbuilt road. Refresh updates the
 * road and the progress, and calls PopupStateChanged itself if the popup is already shown, because
 * no change of state would move the car then. Presses on lanes and prizes are passed on to the
 * feature.
 */
#include "game/season/pass_popup.h"

#include <algorithm>
#include <cmath>

#include "framework/core/mono_service.h"
#include "framework/texts/text_formatter.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/widgets/timer_text.h"
#include "game/season/highway_pass_feature.h"
#include "game/season/pass_road.h"
#include "game/season/season_popups.h"
#include "game/session/server_countdown.h"

namespace Engine {

class HighwayPassPopupView final : public BasePopupView<> {
public:
    stage::Ref<stage::Text> _seasonTitleLabel;
    stage::Ref<TimerText> _timerTextMesh;
    stage::Ref<stage::Object> _timerFinishedLabel;
    // The current level, and the next one at the end of the progress bar.
    stage::Ref<stage::Text> _currentLevelLabel, _levelLabel;
    stage::Ref<stage::Object> _nextLevel;
    stage::Ref<stage::Image> _levelProgressBar;
    stage::Ref<stage::Text> _levelProgressLabel;
    TextFormatter _levelProgressFormat{"{0}/{1}"}, _maxLevelProgressFormat{"The end of the road"};
    stage::Ref<ExtendedButton> _infoPopupButton;
    stage::Ref<PassRoad> _road;
    // The road opens at its beginning if the player has finished at most this many levels.
    int _claimedLevelsStaticScroll = 4;
    int _framesToWaitBeforeScrollPos = 3;
    STAGE_DESCRIBE(HighwayPassPopupView, (BasePopupView<>), _seasonTitleLabel, _timerTextMesh, _timerFinishedLabel,
        _currentLevelLabel, _levelLabel, _nextLevel, _levelProgressBar, _levelProgressLabel, _levelProgressFormat,
        _maxLevelProgressFormat, _infoPopupButton, _road, _claimedLevelsStaticScroll, _framesToWaitBeforeScrollPos)
};
REGISTER_SCREEN(HighwayPassPopupView, HighwayPassPopupController);

void HighwayPassPopupController::OnViewLoaded() {
    const auto feature = GetFeature<HighwayPassFeature>();
    const auto season = feature->CurrentSeason();
    if (!season) return;
    View()->_seasonTitleLabel->SetText(season->Name());
    const bool isOver = feature->TimeLeft() == 0;
    View()->_timerFinishedLabel->SetActive(isOver);
    CountDownTo(View()->_timerTextMesh, isOver ? 0 : season->EndsAt());
    Keep(View()->_infoPopupButton->OnClick.Subscribe([this, season] {
        const auto popup = Create<HighwayPassInfoPopupController>();
        popup->SetConfigAssetName(season->Configuration->InfoPopup);
        GetPopupService()->Show(popup, PopupDisplayMode::OnTopShowPrevious);
    }));
    // Computed once, so that building the road and the later ScrollTo use the same place even if a
    // prize is claimed in between.
    const float position = season->ScrollPosition(View()->_claimedLevelsStaticScroll);
    BuildRoad(position);
    Keep(feature->OnActiveSeasonUpdated.Subscribe([this] { Refresh(); }));
    Refresh();
    // Put the car at the last level that it has reached. It drives the rest of the way when the popup is shown.
    View()->_road->PlaceCarAt(std::floor(season->Distance()));
    // The callback runs some frames later and may find the view gone, hence the new check of
    // View().
    GetMonoService()->WaitForUpdateFrames(View()->_framesToWaitBeforeScrollPos, WhileAlive([this, position] {
        if (View()) View()->_road->ScrollTo(position);
    }));
    if (ShowsPurchasePopup) feature->ShowPurchasePopup();
}

void HighwayPassPopupController::BuildRoad(float position) {
    const auto feature = GetFeature<HighwayPassFeature>();
    for (const auto& lane : View()->_road->Lanes())
        if (lane->Button()) Keep(lane->Button()->OnClick.Subscribe([feature] { feature->ShowPurchasePopup(); }));
    // The level and the lane are copied into the inner callback, because it runs when the prize is
    // pressed, after bind has returned.
    const auto bind = [this, feature](HWPDLRewardView& prize, int level, HWPDLRewardLayer lane) {
        Keep(prize.Claim()->WhenPressed(*this, prize.PackageViewOfPrize(),
            [feature, level, lane](RewardCallback done) { feature->ClaimReward(level, lane, std::move(done)); }));
    };
    View()->_road->Build(feature->CurrentSeason(), position, WhileAlive(bind));
}

void HighwayPassPopupController::Refresh() {
    const auto feature = GetFeature<HighwayPassFeature>();
    View()->_road->Show(feature->CurrentSeason(), feature->TimeLeft() == 0);
    ShowProgress();
    if (State() == PopupState::Shown) PopupStateChanged();
}

void HighwayPassPopupController::ShowProgress() {
    const HighwayPassSeason& season = *GetFeature<HighwayPassFeature>()->CurrentSeason();
    const bool hasNext = season.CanIncrementCurrentLevel();
    const std::int64_t required = season.RequiredPoints();
    // On the last level the bar is full whatever the points are, because they have no effect
    // there. Otherwise, 30 of 100 points fill 0.3 of it, and the limit keeps a surplus from
    // showing as more than the requirement.
    const std::int64_t points = hasNext ? std::min(season.PointsOnLevel(), required) : required;
    View()->_currentLevelLabel->SetText(std::to_string(season.CurrentLevel()));
    // hasNext adds 1 or 0: on level 7 the label shows 8, and on the last level it repeats the
    // current number.
    View()->_levelLabel->SetText(std::to_string(season.CurrentLevel() + hasNext));
    View()->_nextLevel->SetActive(hasNext);
    View()->_levelProgressBar->SetFillAmount(static_cast<float>(points) / static_cast<float>(required));
    View()->_levelProgressLabel->SetText(hasNext ? View()->_levelProgressFormat.GetFormattedString({points, required})
                                                 : View()->_maxLevelProgressFormat.ToString());
}

void HighwayPassPopupController::PopupStateChanged() {
    const auto season = GetFeature<HighwayPassFeature>()->CurrentSeason();
    if (State() != PopupState::Shown || !season) return;
    // OnViewLoaded has put the car at a whole level, so at a distance of 2.5 it drives from 2 to
    // 2.5. Later updates come here again with the new distance.
    View()->_road->DriveTo(season->Distance());
    const auto& lanes = View()->_road->Lanes();
    // A template may have no golden lane. The feature gets null in place of the rectangle then.
    const auto golden =
        std::ranges::find(lanes, HWPDLRewardLayer::Golden, [](const auto& lane) { return lane->Layer(); });
    GetFeature<HighwayPassFeature>()->OnHighwayPassPopupLoadedOrUpdated(
        golden == lanes.end() ? nullptr : (*golden)->GetRect(), View()->_road->FirstPrize());
}

}  // namespace Engine
