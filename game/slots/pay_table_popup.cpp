#include "game/slots/pay_table_popup.h"

#include "framework/ui/lists/short_list.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/items_aggregator.h"
#include "game/inventory/rows/package_view.h"
#include "game/round/room_feature.h"
#include "game/slots/reel.h"
#include "game/slots/slot_machine_feature.h"
#include "protocol/bundles/items.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

// Three of a kind, and what they bring.
class PayoutElement final : public BaseView<> {
public:
    std::vector<stage::Ref<stage::Image>> _images;
    stage::Ref<Engine::PackageView> PackageView;
    STAGE_DESCRIBE(PayoutElement, (BaseView<>), _images, PackageView)
};
STAGE_REGISTER(PayoutElement);

class PayTablePopupView final : public BasePopupView<> {
public:
    SpritesConfig _spritesConfig;
    stage::Ref<ShortList> _payouts;
    STAGE_DESCRIBE(PayTablePopupView, (BasePopupView<>), _spritesConfig, _payouts)
};
REGISTER_SCREEN(PayTablePopupView, PayTablePopupController);

void PayTablePopupController::OnViewLoaded() {
    const auto room = GetFeature<RoomFeature>();
    const auto close = [this](const auto&) {
        if (View()) View()->Close();
    };
    Keep(room->OnRoomStateChanged.Subscribe(close));
    Keep(room->OnGameSubStateChanged.Subscribe(close));
    Keep(room->OnRoomLeft.Subscribe(close));
    const auto data = GetFeature<SlotMachineFeature>()->Data();
    if (!data) return;
    View()->_payouts->Show<PayoutElement>(data->GetAllPayouts(), [&](PayoutElement& row, const Payout& payout) {
        for (std::size_t i = 0; i < std::min(row._images.size(), payout.Combination.size()); ++i)
            row._images[i]->SetSprite(View()->_spritesConfig.TryGetSymbolSprite(payout.Combination[i]));
        const pellavo::Items prize = pellavo::AmountMultiply(payout.Package->items(), data->CurrentBet().Multiplier);
        GetService<InventoryBingoService>()->Display(ItemsAggregator::Aggregate(prize), *row.PackageView);
    });
}

}  // namespace Engine
