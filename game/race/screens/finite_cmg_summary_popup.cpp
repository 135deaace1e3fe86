/*
 * Displays the bonus and pays it out once, whichever way the player leaves: both buttons, the back
 * button and a press beside the popup lead to Claim.
 */
#include "game/race/screens/finite_cmg_summary_popup.h"

#include "framework/ui/widgets/extended_button.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/items_aggregator.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/rows/package_view.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

class FiniteCmgSummaryPopupView final : public BasePopupView<const FiniteCmgSummary> {
public:
    stage::Ref<PackageView> rewardPackage;
    stage::Ref<ExtendedButton> claim, close;

    STAGE_DESCRIBE(FiniteCmgSummaryPopupView, (BasePopupView<const FiniteCmgSummary>), rewardPackage, claim, close)
};
REGISTER_SCREEN(FiniteCmgSummaryPopupView, FiniteCmgSummaryPopupController);

void FiniteCmgSummaryPopupController::OnViewLoaded() {
    const auto& reward = Data()->Reward;
    // A granted reward comes first, since only that can be collected. The catalogue's bonus is
    // just displayed, and without either the package is left as it is.
    if (reward) reward->ShowIn(*View()->rewardPackage, ItemsAggregator::Aggregate(reward->Items()));
    else if (Data()->Bonus)
        GetService<InventoryBingoService>()->Display(
            ItemsAggregator::Aggregate(*Data()->Bonus), *View()->rewardPackage);
    for (const auto& button : {View()->claim, View()->close}) Keep(button->OnClick.Subscribe([this] { Claim(); }));
}

void FiniteCmgSummaryPopupController::Claim() {
    // Disabling the buttons doesn't stop the back button or a press beside the popup, so this flag
    // blocks a second claim.
    if (std::exchange(_isClaimed, true)) return;
    for (const auto& button : {View()->claim, View()->close}) button->SetInteractable(false);
    if (const auto& reward = Data()->Reward) reward->Collect(*this, [this] { View()->Close(); });
    else View()->Close();
}

}  // namespace Engine
