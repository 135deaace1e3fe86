/*
 * Runs two popups about the prizes of a saga's minigame. The first only shows the progress and the
 * next prize, and its button just closes it. The second shows all unclaimed prizes as one package,
 * and its button starts a chain: ClaimNext claims one tier, keeps the reward in _rewards and calls
 * itself from the answer. The chain ends in Collect, which shows what was really granted, collects
 * it in one go and closes the popup.
 */
#include "game/sagas/labels/label_popups.h"

#include "framework/ui/popups/system_alerts_service.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/catalogue/package.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/items_aggregator.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/rows/package_view.h"
#include "game/sagas/labels/label_bar.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

STAGE_REGISTER(SagaSquareMiniGameConfig);

class SagaMinigameProgressPopupView final : public BasePopupView<const SagaSquareMiniGameData> {
public:
    stage::Ref<LabelCountView> _count;
    stage::Ref<PackageView> _package;
    stage::Ref<ExtendedButton> _claimButton;

    STAGE_DESCRIBE(
        SagaMinigameProgressPopupView, (BasePopupView<const SagaSquareMiniGameData>), _count, _package, _claimButton)
};
REGISTER_SCREEN(SagaMinigameProgressPopupView, SagaMinigameProgressPopupController);

class SagaMinigameClaimPopup final : public BasePopupView<const SagaSquareMiniGameData> {
public:
    stage::Ref<PackageView> _packageView;
    stage::Ref<ExtendedButton> ClaimButton;

    STAGE_DESCRIBE(SagaMinigameClaimPopup, (BasePopupView<const SagaSquareMiniGameData>), _packageView, ClaimButton)
};
REGISTER_SCREEN(SagaMinigameClaimPopup, SagaMinigameClaimPopupController);

void SagaMinigameProgressPopupController::OnViewLoaded() {
    const auto labels = GetFeature<SagaSquareMiniGameFeature>();
    const SagaMinigameProgress progress = labels->GetRewardMaxProgress(*Data());
    View()->_count->SetProgress(static_cast<float>(progress.Amount), progress.Total);
    if (const GameContentPackage* const next = labels->GetMinMegaReward(*Data()))
        GetService<InventoryBingoService>()->Display(next->Items, *View()->_package);
    Keep(View()->_claimButton->OnClick.Subscribe([this] { View()->Close(); }));
}

void SagaMinigameClaimPopupController::OnViewLoaded() {
    GetSoundService()->LoadAndPlaySound("sfx_congratulations_popups");
    ShowUnclaimed();
    Keep(View()->ClaimButton->OnClick.Subscribe([this] {
        GetSoundService()->LoadAndPlaySound("sfx_Claim_click");
        // This also blocks the back button, which checks the same state, so a second chain of
        // claims can't start beside the first. Nothing enables the button again.
        View()->ClaimButton->SetInteractable(false);
        ClaimNext();
    }));
}

// The popup has no close button, so the back button claims the prizes.
void SagaMinigameClaimPopupController::OnBackPressedInternal() {
    if (View()->ClaimButton->IsInteractable()) View()->ClaimButton->OnClick.Raise();
}

void SagaMinigameClaimPopupController::ShowUnclaimed() {
    pellavo::Items all;
    for (const GameContentPackage* const package :
        GetFeature<SagaSquareMiniGameFeature>()->GetUnClaimedRewards(*Data()))
        if (package) all.MergeFrom(package->Items);
    GetService<InventoryBingoService>()->Display(ItemsAggregator::Aggregate(all), *View()->_packageView);
}

void SagaMinigameClaimPopupController::ClaimNext() {
    const auto labels = GetFeature<SagaSquareMiniGameFeature>();
    if (!labels->IsRewardAchieved(*Data())) return Collect();
    // Remember the progress before the claim, because the callback compares it with the progress
    // afterwards.
    const SagaMinigameProgress before = labels->GetRewardMinProgress(*Data());
    labels->Claim(*Data(), WhileAlive([this, labels, before](const std::shared_ptr<PendingReward>& reward) {
        // A refusal ends the chain, but rewards from earlier claims stay in _rewards and are still
        // paid out.
        if (!reward) return Collect();
        // Keep the reward before the check below, or the last tier's prize would be lost when the
        // progress stays the same.
        _rewards.push_back(reward);
        // Stop if the claim hasn't changed the progress: some servers don't take away the labels of the last tier, and
        // we would claim that tier forever.
        if (labels->GetRewardMinProgress(*Data()) == before) return Collect();
        ClaimNext();
    }));
}

// Makes all granted rewards fly to their counters together. Refused ones are offered again after the player's next
// round in the saga.
void SagaMinigameClaimPopupController::Collect() {
    // The list is empty if the first claim was refused or no tier was reached.
    if (_rewards.empty()) {
        GetService<ISystemAlertsService>()->ShowSmartAlertMessage(
            AlertInfo{.Message = "Your prize is safe. You get it after your next story round."});
        return View()->Close();
    }
    pellavo::Items all;
    // This can be less than ShowUnclaimed promised: if the third of three claims is refused, only
    // the first two rewards are added up.
    for (const auto& reward : _rewards) all.MergeFrom(reward->Items());
    _rewards.front()->ShowIn(
        *View()->_packageView, ItemsAggregator::Aggregate(all), WhileAlive([this](const Result<>&) {
            // The first reward stands in for all of them on screen. The result of showing them is
            // ignored, so collecting goes on even if that failed.
            _rewards.front()->Collect(*this, [this] {
                // Only the first reward was collected above, but each one must be deposited.
                for (const auto& reward : _rewards) reward->Deposit();
                View()->Close();
            });
        }));
}

}  // namespace Engine
