/*
 * Makes a row for each payout of the slot machine, with the symbols of the combination and the
 * prize. The prize is worked out when Show is called, so a later change of the bet needs another
 * call.
 */
#include "game/slots/payout_list.h"

#include "framework/ui/view.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/items_aggregator.h"
#include "game/inventory/rows/package_view.h"
#include "game/slots/reel.h"
#include "game/slots/slot_machine_data.h"
#include "protocol/bundles/items.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

STAGE_REGISTER(PayoutList);

class PayoutElement final : public BaseView<> {
public:
    std::vector<stage::Ref<stage::Image>> _images;
    stage::Ref<Engine::PackageView> PackageView;
    STAGE_DESCRIBE(PayoutElement, (BaseView<>), _images, PackageView)
};
STAGE_REGISTER(PayoutElement);

void PayoutList::Show(const SlotMachineData& machine, const SpritesConfig& sprites) {
    _list->Show<PayoutElement>(machine.GetAllPayouts(), [&](PayoutElement& row, const Payout& payout) {
        // Stop at the shorter of the two. With three images and two symbols, the third image is
        // left as it is.
        for (std::size_t i = 0; i < std::min(row._images.size(), payout.Combination.size()); ++i)
            row._images[i]->SetSprite(sprites.TryGetSymbolSprite(payout.Combination[i]));
        // A package with 100 of an item and a multiplier of 5 gives 500.
        const pellavo::Items prize = pellavo::AmountMultiply(payout.Package->items(), machine.CurrentBet().Multiplier);
        GetService<InventoryBingoService>()->Display(ItemsAggregator::Aggregate(prize), *row.PackageView);
    });
}

}  // namespace Engine
