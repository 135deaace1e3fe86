/*
 * Fills in the texts and the prize when the view is loaded, and then waits for the claim button,
 * which collects the reward and closes the popup afterwards.
 */
#include "game/race/screens/card_minigame_tier_complete_popup.h"

#include "framework/texts/text_formatter.h"
#include "framework/ui/shown.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/inventory/items_aggregator.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/rows/package_view.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

class CardMinigameTierCompletePopupView final : public BasePopupView<const CardMinigameTierComplete> {
public:
    // Each of these texts may be missing from the template.
    stage::Ref<stage::Text> _roundCompleteText, _nextRoundText;
    TextFormatter _roundCompleteFormatter, _nextRoundFormatter;
    stage::Ref<PackageView> Reward;
    stage::Ref<ExtendedButton> _claimButton;

    STAGE_DESCRIBE(CardMinigameTierCompletePopupView, (BasePopupView<const CardMinigameTierComplete>),
        _roundCompleteText, _nextRoundText, _roundCompleteFormatter, _nextRoundFormatter, Reward, _claimButton)
};
REGISTER_SCREEN(CardMinigameTierCompletePopupView, CardMinigameTierCompletePopupController);

void CardMinigameTierCompletePopupController::OnViewLoaded() {
    if (const auto& text = View()->_roundCompleteText)
        text->SetText(View()->_roundCompleteFormatter.GetFormattedString({Data()->Tier}));
    // The tier counts from 1, so after completing tier 3 this text gets 4.
    if (const auto& text = View()->_nextRoundText)
        text->SetText(View()->_nextRoundFormatter.GetFormattedString({Data()->Tier + 1}));
    const auto& reward = Data()->Reward;
    if (reward) reward->ShowIn(*View()->Reward, ItemsAggregator::Aggregate(reward->Items()));
    // The lambda holds its own copy of the pointer, so the reward lives at least as long as the
    // lambda.
    Keep(View()->_claimButton->OnClick.Subscribe([this, reward] {
        // Disabled first, so that a second press can't collect the reward again while the popup
        // waits for the callback that closes it.
        View()->_claimButton->SetInteractable(false);
        if (reward) reward->Collect(*this, [this] { View()->Close(); });
        else View()->Close();
    }));
}

}  // namespace Engine
