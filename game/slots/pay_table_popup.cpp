/*
 * Fills the list of prizes once, when the popup loads, and closes the popup as soon as the round
 * moves on or the player leaves the room.
 */
#include "game/slots/pay_table_popup.h"

#include "game/round/room_feature.h"
#include "game/slots/payout_list.h"
#include "game/slots/reel.h"
#include "game/slots/slot_machine_feature.h"

namespace Engine {

class PayTablePopupView final : public BasePopupView<> {
public:
    SpritesConfig _spritesConfig;
    stage::Ref<PayoutList> _payouts;
    STAGE_DESCRIBE(PayTablePopupView, (BasePopupView<>), _spritesConfig, _payouts)
};
REGISTER_SCREEN(PayTablePopupView, PayTablePopupController);

void PayTablePopupController::OnViewLoaded() {
    const auto room = GetFeature<RoomFeature>();
    // The parameter is generic so that one lambda can serve all three events.
    const auto close = [this](const auto&) {
        if (View()) View()->Close();
    };
    Keep(room->OnRoomStateChanged.Subscribe(close));
    Keep(room->OnGameSubStateChanged.Subscribe(close));
    Keep(room->OnRoomLeft.Subscribe(close));
    const auto data = GetFeature<SlotMachineFeature>()->Data();
    // Without data for the machine, the popup opens with its list unfilled.
    if (data) View()->_payouts->Show(*data, View()->_spritesConfig);
}

}  // namespace Engine
