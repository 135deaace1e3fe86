/*
 * Draws one tier of the race as a bar of stops and a road that loads separately, and animates the
 * drive that follows a claim. ShowTier builds both, ShowTokens decides whether the claim button
 * works, OnClaimClick sends the claim, Drive moves bar and road, and EndDrive returns to ShowTier
 * or ShowTokens. If the claim completes the tier, ShowTierReward puts another popup between Drive
 * and EndDrive. Data()->Progress keeps its old value until EndDrive, so whatever asks for the
 * current tier during the drive gets the one being driven.
 */
#include "game/race/screens/card_minigame_popup.h"

#include "framework/texts/currency_utils.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "framework/ui/shown.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/chests/chest_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/items_aggregator.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/rows/package_view.h"
#include "game/race/card_minigame_feature.h"
#include "game/race/screens/card_minigame_tier.h"
#include "game/race/screens/card_minigame_tier_complete_popup.h"
#include "game/race/screens/prize_icon.h"
#include "game/session/generic_info_popup.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/motion/tween.h"

namespace Engine {

// A stop on the progress bar.
class CardMinigameSmallMilestoneView final : public BaseView<> {
public:
    // The checkmark and the prize exclude each other. The flag is kept so that SetProgress can
    // skip stops that are already ticked.
    void SetComplete(bool isComplete) {
        IsComplete = isComplete;
        _completeCheckmark->SetActive(isComplete);
        Reward->GetObject().SetActive(!isComplete);
    }

    stage::Ref<PackageView> Reward;
    // On the same scale as the part given to SetProgress, which compares the two.
    float NormalizedProgressRequired = 0;
    bool IsComplete = false;

private:
    stage::Ref<stage::Object> _completeCheckmark;

    STAGE_DESCRIBE(CardMinigameSmallMilestoneView, (BaseView<>), Reward, _completeCheckmark)
};
STAGE_REGISTER(CardMinigameSmallMilestoneView);

class CardMinigamePopupProgressBar final : public BaseView<> {
public:
    // Sets only the position. The caller must still set the completion and the prize on the
    // returned view, because the copy starts with whatever the prefab has.
    CardMinigameSmallMilestoneView& AddMilestone(const CardMinigameStopModel& stop) {
        stage::Object& copy = _smallMilestonePrefab->GetObject().Clone(&_milestonesContainer->GetObject());
        auto& milestone = *copy.Find<CardMinigameSmallMilestoneView>();
        milestone.NormalizedProgressRequired = stop.NormalizedProgressRequired;
        Place(*milestone.GetRect(), stop.NormalizedProgressRequired);
        // ClearMilestones hides the prefab that this is copied from, so the copy is shown
        // explicitly.
        copy.Show();
        _milestones.push_back(&milestone);
        return milestone;
    }
    void ClearMilestones() {
        _smallMilestonePrefab->GetObject().Hide();
        // Empties the list before the views are destroyed, so that SetProgress can't reach one
        // that is gone.
        for (const auto& milestone : std::exchange(_milestones, {})) {
            milestone->GetObject().Hide();
            milestone->DestroyView();
        }
    }
    // Ticks the stops that the marker has reached: with stops at 0.5 and 1, a part of 0.6 ticks
    // the first. It never removes a tick, so going back needs ClearMilestones and new stops.
    void SetProgress(float part) {
        _progressBar->SetFillAmount(part);
        Place(*_marker, part);
        for (const auto& milestone : _milestones)
            if (!milestone->IsComplete && milestone->NormalizedProgressRequired <= part) milestone->SetComplete(true);
    }

private:
    // Use anchors, since the bar may change its width with the screen.
    static void Place(stage::RectTransform& rect, float part) {
        rect.SetAnchors({part, 0.5f}, {part, 0.5f});
        // Clears any offset from the prefab's layout, so that the anchors alone decide the
        // position.
        rect.SetAnchoredPosition({});
    }

    stage::Ref<stage::RectTransform> _milestonesContainer, _marker;
    stage::Ref<stage::Image> _progressBar;
    stage::Ref<CardMinigameSmallMilestoneView> _smallMilestonePrefab;
    // Filled by AddMilestone while the popup runs, so it isn't listed in STAGE_DESCRIBE like the
    // references above.
    std::vector<stage::Ref<CardMinigameSmallMilestoneView>> _milestones;

    STAGE_DESCRIBE(
        CardMinigamePopupProgressBar, (BaseView<>), _milestonesContainer, _marker, _progressBar, _smallMilestonePrefab)
};
STAGE_REGISTER(CardMinigamePopupProgressBar);

class CardMinigamePopupView final : public BasePopupView<CardMinigameModel> {
public:
    void SetTier(int tier, int tiersCount) {
        _roundText->SetText(std::to_string(tier) + _roundDelimiter + std::to_string(tiersCount));
    }
    void SetTokenAmount(std::int64_t tokens) {
        _tokensText->SetText(CurrencyUtils::InFull(tokens));
        SetShown(_fromTonight, tokens > 0);
        SetShown(_howToWin, tokens == 0);
    }
    // Shows that the race is over: bingo cards that are bought now win no lanterns for it.
    void ShowFinished() {
        // Changes only the text. SetTokenAmount decides whether it is visible, so a player with 3
        // lanterns left sees the word only once the count is 0.
        if (_howToWin) _howToWin->SetText("Finished");
    }

    stage::Ref<ExtendedButton> _closeBtn, _infoBtn, _claimButton;
    stage::Ref<stage::Object> _tierTrackContainer;
    stage::Ref<CardMinigamePopupProgressBar> ProgressBar;
    // The prize at the end of the tier.
    stage::Ref<PackageView> RoundReward;

private:
    stage::Ref<stage::Text> _roundText, _tokensText, _howToWin;
    stage::Ref<stage::Object> _fromTonight;
    std::string _roundDelimiter = "/";

    STAGE_DESCRIBE(CardMinigamePopupView, (BasePopupView<CardMinigameModel>), _closeBtn, _infoBtn, _claimButton,
        _tierTrackContainer, ProgressBar, RoundReward, _roundText, _tokensText, _fromTonight, _howToWin,
        _roundDelimiter)
};
REGISTER_SCREEN(CardMinigamePopupView, CardMinigamePopupController);

void CardMinigamePopupController::OnPreLoadAssets(ResultCallback onComplete) {
    GetFeature<ChestFeature>()->LoadConfigurations(std::move(onComplete));
}

void CardMinigamePopupController::OnViewLoaded() {
    Keep(View()->_infoBtn->OnClick.Subscribe([this] {
        const auto info = GetControllerFactory()->Create<GenericInfoPopupController>();
        info->Init(Data()->Config->AssetName + "_InfoPopup");
        // Remembered so that PopupStateChanged can close the info popup together with this one.
        _inFront = info->Id();
        GetPopupService()->Show(info, PopupDisplayMode::OnTopShowPrevious);
    }));
    Keep(View()->_claimButton->OnClick.Subscribe([this] { OnClaimClick(); }));
    const auto races = GetFeature<CardMinigameFeature>();
    const auto tellItsEnd = [this, races] {
        // Compare the ids: if another race is running, the one in this popup is over, too.
        const auto running = races->TryGetActiveCardMinigame();
        if (View() && (!running || running->Config->Id != Data()->Config->Id)) View()->ShowFinished();
    };
    Keep(races->OnCardMinigamesUpdated.Subscribe(tellItsEnd));
    // The race may have ended while the popup was loading.
    tellItsEnd();
    ShowTier();
}

void CardMinigamePopupController::PopupStateChanged() {
    // Resets the id before calling Close, so that another state change during the closing doesn't
    // close the same popup twice. An id of 0 means that there is nothing in front.
    if (_inFront && Intention() == PopupIntention::Close) GetPopupService()->Close(std::exchange(_inFront, 0));
}

// Rebuilds the popup for the tier that Data()->Progress lies in, so a new progress must be stored
// before this is called.
void CardMinigamePopupController::ShowTier() {
    const CardMinigameTierModel& tier = Data()->GetCurrentTier();
    const auto inventory = GetService<InventoryBingoService>();
    // Indexes start at 0: index 0 in a course whose last tier has index 4 shows 1 and 5.
    View()->SetTier(tier.Index + 1, Data()->GetCurrentCourse().LastTier().Index + 1);
    inventory->Display(ItemsAggregator::Aggregate(*tier.LastMilestone().Items), *View()->RoundReward);

    CardMinigamePopupProgressBar& bar = *View()->ProgressBar;
    bar.ClearMilestones();
    for (const CardMinigameStopModel& stop : tier.Milestones) {
        CardMinigameSmallMilestoneView& milestone = bar.AddMilestone(stop);
        // Compares absolute progress, whereas the bar itself works with parts of the tier.
        milestone.SetComplete(Data()->Progress >= static_cast<float>(stop.ProgressRequired));
        ShowPrizeIcon(*inventory, *stop.Items, *milestone.Reward);
    }
    bar.SetProgress(Data()->GetCurrentTierNormalizedProgress());

    // The road gets its own copy of the model, so later changes to Data() don't reach it; Drive
    // moves it through SetProgress. The callback below holds the former controller until it can be
    // replaced.
    const auto former = std::exchange(_tier, Create<CardMinigameTierController>(CardMinigameModel(*Data())));
    _tier->Initialize(WhileAlive([this, former](const Result<>& loaded) {
        // Keep the previous road until now, so that the car doesn't disappear while the next one is loading.
        if (former) {
            if (const auto road = former->GetView()) road->GetObject().Hide();
            former->Dispose();
        }
        const auto road = _tier->GetView();
        // The former road is gone even if loading failed. In that case nothing is attached, and
        // ShowTokens still updates the count.
        if (loaded.Success() && road) {
            road->GetObject().SetParent(&*View()->_tierTrackContainer, stage::Reparent::KeepLocal);
            road->GetRect()->Stretch();
        }
        ShowTokens();
    }));
    // Shows the count without waiting for the road. The button stays off until the road has
    // loaded, when the callback above calls this again.
    ShowTokens();
}

void CardMinigamePopupController::ShowTokens() {
    const auto races = GetFeature<CardMinigameFeature>();
    // Lanterns from the current round count too: 3 for the race and 2 from the round show 5, and 0
    // and 2 are enough to enable the button.
    const std::int64_t tokens = races->GetCardMinigameTokensAmount(*Data()) + races->TokensWonInRound();
    View()->SetTokenAmount(tokens);
    // Reads _tier, so ShowTier must have created it first.
    View()->_claimButton->SetInteractable(tokens > 0 && _tier->ViewLoaded());
}

void CardMinigamePopupController::OnClaimClick() {
    // Stops a second press from sending another claim while this one is pending. ShowTokens turns
    // the button on again, after a failure or at the end of the drive.
    View()->_claimButton->SetInteractable(false);
    // Sends a copy of the model, so that the claim keeps the progress it was made with.
    GetFeature<CardMinigameFeature>()->ClaimMinigame(
        std::make_shared<const CardMinigameModel>(*Data()), WhileAlive([this](const auto& claim) {
            // A null claim means failure: the player gets an alert, and the progress stays as it
            // was.
            if (claim) return Drive(claim);
            GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
            ShowTokens();
        }));
}

void CardMinigamePopupController::Drive(const std::shared_ptr<CardMinigameClaim>& claim) {
    const float from = Data()->GetCurrentTierNormalizedProgress();
    // Measured on the tier being driven, so that both ends share one scale. Going from 0.25 to
    // 0.75 asks the road for the duration of 0.5 of a tier.
    const float to = Data()->GetCurrentTier().GetNormalizedTierProgress(claim->Target);
    View()->SetTokenAmount(GetFeature<CardMinigameFeature>()->GetCardMinigameTokensAmount(*Data()));
    // Stays off until EndDrive, so that the button can't close the popup before Data() has the new
    // progress.
    View()->_closeBtn->SetInteractable(false);
    _tier->ShowRewards(*claim);
    _tier->SetDriving(true);
    // A single tween feeds both the bar and the road, which keeps the marker and the car at the
    // same part.
    Tweens().Register(stage::Tween::Value(from, to, _tier->Duration(to - from),
        [this](float part) {
            View()->ProgressBar->SetProgress(part);
            _tier->SetProgress(part);
        })
                          .SetEase(stage::Ease::InOutQuad)
                          .SetTarget(View())
                          .OnComplete([this, claim] {
                              _tier->SetDriving(false);
                              claim->IsTierComplete ? ShowTierReward(claim) : EndDrive(*claim);
                          }));
}

// Data() still has the old progress here, so the current tier is the one just completed. Its prize
// is the last reward of the claim, or null if the claim has none.
void CardMinigamePopupController::ShowTierReward(const std::shared_ptr<CardMinigameClaim>& claim) {
    const CardMinigameTierModel& tier = Data()->GetCurrentTier();
    const auto popup = GetControllerFactory()->Create<CardMinigameTierCompletePopupController>(
        CardMinigameTierComplete{.AssetName = Data()->Config->AssetName,
            .Tier = tier.Index + 1,
            .EndsCourse = tier.LastMilestone().Type == CardMinigameStopType::courseEnd,
            .Reward = claim->Rewards.empty() ? nullptr : claim->Rewards.back()});
    _inFront = popup->Id();
    Keep(popup->OnClose.Subscribe([this, claim](const PopupControllerBase&) {
        // PopupStateChanged can close the popup in front because this one is closing, and then
        // there may be no view left for EndDrive to use.
        if (!IsDisposed() && View()) EndDrive(*claim);
    }));
    GetPopupService()->Show(popup, PopupDisplayMode::OnTopShowPrevious, {}, PopupOptions{.CloseOnBlockerClick = false});
}

void CardMinigamePopupController::EndDrive(const CardMinigameClaim& claim) {
    View()->_closeBtn->SetInteractable(true);
    // Must be taken before the progress changes, since GetCurrentTier depends on it. The tiers are
    // compared by address. If the tier is the same, the bar and the road already stand at the
    // target and only the lanterns need an update.
    const CardMinigameTierModel* const driven = &Data()->GetCurrentTier();
    Data()->Progress = claim.NewProgress;
    // Compare the tiers as well: `IsTierComplete` is false if the server has moved the player beyond the end of the
    // tier.
    if (claim.IsTierComplete || &Data()->GetCurrentTier() != driven) ShowTier();
    else ShowTokens();
}

}  // namespace Engine
