/*
 * Displays a prize and then hides the text of each row, so that the pictures remain.
 */
#include "game/race/screens/prize_icon.h"

#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/items_aggregator.h"
#include "game/inventory/rows/package_view.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

void ShowPrizeIcon(InventoryBingoService& inventory, const pellavo::Items& items, PackageViewBase& place) {
    // A Ref is captured instead of the plain reference, so that the callback can tell whether the
    // view still exists.
    inventory.Display(
        ItemsAggregator::Aggregate(items), place, [view = stage::Ref<PackageViewBase>(&place)](const Result<>&) {
            // The screen may be gone when the icons are loaded.
            if (!view) return;
            for (const auto& row : view->Pairs()) row->Text()->GetObject().Hide();
        });
}

}  // namespace Engine
