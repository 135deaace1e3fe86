/*
 * Shows the race as a single bar with a timer, a lantern count and a claim button. Opening the
 * popup draws all of them once; after that, a press on the button drives every change. A
 * successful claim is handed to the bar, which plays it and calls back, while a failed one only
 * raises an alert. Both ways end in UpdateTokensCount, which alone can enable the claim button
 * again.
 */
#include "game/race/screens/card_minigame_progress_popup.h"

#include "framework/texts/currency_utils.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/chests/chest_feature.h"
#include "game/race/card_minigame_feature.h"
#include "game/race/screens/card_minigame_stop_bar.h"
#include "game/race/screens/race_clock.h"

namespace Engine {

class CardMinigameProgressPopupView final : public BasePopupView<CardMinigameModel> {
public:
    stage::Ref<CardMinigameStopBar> _progressBar;
    stage::Ref<RaceClock> _timerText;
    stage::Ref<stage::Text> _tokensText;
    stage::Ref<ExtendedButton> _claimButton, _closeBtn;

    STAGE_DESCRIBE(CardMinigameProgressPopupView, (BasePopupView<CardMinigameModel>), _progressBar, _timerText,
        _tokensText, _claimButton, _closeBtn)
};
REGISTER_SCREEN(CardMinigameProgressPopupView, CardMinigameProgressPopupController);

void CardMinigameProgressPopupController::OnPreLoadAssets(ResultCallback onComplete) {
    GetFeature<ChestFeature>()->LoadConfigurations(std::move(onComplete));
}

void CardMinigameProgressPopupController::OnViewLoaded() {
    Keep(View()->_claimButton->OnClick.Subscribe([this] { OnClaimClick(); }));
    View()->_timerText->Show(*Data());
    View()->_progressBar->Show(*Data());
    UpdateTokensCount();
}

void CardMinigameProgressPopupController::UpdateTokensCount() {
    const auto races = GetFeature<CardMinigameFeature>();
    // For example, 4 lanterns for the race and 1 from the current round show 5.
    const std::int64_t tokens = races->GetCardMinigameTokensAmount(*Data()) + races->TokensWonInRound();
    View()->_tokensText->SetText(CurrencyUtils::InFull(tokens));
    View()->_claimButton->SetInteractable(tokens > 0);
}

void CardMinigameProgressPopupController::OnClaimClick() {
    View()->_claimButton->SetInteractable(false);
    // Sends a copy, because the bar later changes the progress of Data() itself.
    GetFeature<CardMinigameFeature>()->ClaimMinigame(
        std::make_shared<const CardMinigameModel>(*Data()), WhileAlive([this](const auto& claim) {
            if (!claim) {
                GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
                return UpdateTokensCount();
            }
            // Only the callback of Fill turns this on again, so Fill has to call it.
            View()->_closeBtn->SetInteractable(false);
            // Leaves out TokensWonInRound, unlike UpdateTokensCount, and doesn't touch the claim
            // button, which must stay off while the bar fills.
            View()->_tokensText->SetText(
                CurrencyUtils::InFull(GetFeature<CardMinigameFeature>()->GetCardMinigameTokensAmount(*Data())));
            // Passes the shared model and not a copy, so that Data() has the new progress when the
            // callback runs.
            View()->_progressBar->Fill(*this, SharedData(), claim, [this] {
                View()->_closeBtn->SetInteractable(true);
                UpdateTokensCount();
            });
        }));
}

}  // namespace Engine
