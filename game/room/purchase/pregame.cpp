/*
 * Fills the panel shown between rounds and moves the room on to the game. When the view has
 * loaded, it sets up the slot machine and then the shop or the tips. After that, changes of the
 * room's state and the end of the intermission timer both lead to TryBeginRound(), which checks
 * the conditions itself and so may be called too early or more than once.
 */
#include "game/room/purchase/pregame.h"

#include "framework/ui/shown.h"
#include "game/catalogue/room.h"
#include "game/room/find_in_room.h"
#include "game/room/hud/room_controller.h"
#include "game/room/hud/room_view.h"
#include "game/room/purchase/pregame_lucky.h"
#include "game/room/purchase/pregame_pickers.h"
#include "game/room/purchase/pregame_serials.h"
#include "game/room/purchase/pregame_tips.h"
#include "game/room/purchase/pregame_view.h"
#include "game/round/card_purchase_feature.h"
#include "game/round/pregame_shop_feature.h"
#include "game/round/room_feature.h"
#include "game/slots/slot_machine.h"
#include "game/slots/slot_machine_feature.h"
#include "stage/assets/assets.h"
#include "stage/core/stage.h"

namespace Engine {

STAGE_REGISTER(PreGamePanelView);

void PreGameController::OnViewLoaded() {
    ShowSlotMachine();
    ShowPanel();
    // Unload after the panel is filled. Before that, assets that it is about to use could be
    // dropped and would have to be loaded again.
    UnloadUnusedAssets();
    const auto room = GetFeature<RoomFeature>();
    Keep(room->OnChangeStateCompleted.Subscribe([this](RoomData& data) { TryBeginRound(data); }));
    Keep(room->OnInterMissionTimerEnded.Subscribe([this](RoomData& data) { TryBeginRound(data); }));
    // The server may have started the game before this view was loaded. Waiting for the next event
    // could then be too late.
    if (GetFeature<CardPurchaseFeature>()->IsCurrentUserPresentInGameIds()) TryBeginRound(*room->Data());
}

// Does nothing if the round is about to start: unloading would disturb it.
void PreGameController::UnloadUnusedAssets() {
    constexpr int Seconds = 2;
    const int left = GetFeature<RoomFeature>()->Data()->IntermissionTimer;
    // With 0, 1 or 2 seconds left, nothing is unloaded. A negative timer doesn't count as a round
    // about to start.
    if (left < 0 || left > Seconds) stage::Get<stage::Assets>().UnloadUnused();
}

void PreGameController::ShowSlotMachine() {
    const auto slots = GetFeature<SlotMachineFeature>();
    // While the data is on its way, this call only subscribes and then returns at the next check.
    // The method runs again from the start when the fetch has completed.
    if (slots->State() == SlotMachineFeature::FeatureState::AwaitingResponse)
        Keep(slots->OnFetchCompleted.Subscribe([this] { ShowSlotMachine(); }));
    if (slots->State() != SlotMachineFeature::FeatureState::Configured) return;
    const auto* const content = GetFeature<RoomFeature>()->Data()->GcContinentRoom;
    const auto room = FindInRoom<RoomController>(*this);
    const auto view = room ? room->View() : nullptr;
    if (!view || !view->GetSlotMachineView() || (content && content->IsTutorialRoom)) return;
    _slotMachineTabs = view->SlotMachineTabs();
    _slotMachineTabs->Open();
    const auto machine = Create<SlotMachineController>();
    // Subscribe before Initialize(), so that a refusal can't be missed.
    Keep(machine->OnSpinRefused.Subscribe([tabs = _slotMachineTabs] { tabs->Close(); }));
    machine->Initialize(*view->GetSlotMachineView(), false);
}

void PreGameController::OnChildrenDisposed() {
    // The tabs belong to the room's view rather than to this panel, so they would stay open after
    // it has gone.
    if (_slotMachineTabs) _slotMachineTabs->Close();
}

void PreGameController::ShowPanel() {
    const auto shop = GetFeature<PregameShopFeature>();
    // The shop's data is read only if there is a shop. If its panel can't be shown, the tips take
    // its place, so the player doesn't face an empty panel.
    const bool hasShop = shop->IsShop() && ShowShop(shop->Data()->Type);
    const auto& tips = View()->GetPregameTipView();
    SetShown(tips, !hasShop);
    if (tips && !hasShop) Create<PregameTipController>()->Initialize(*tips);
}

// Returns false if there is no template for this kind of shop.
bool PreGameController::ShowShop(PregameShopType type) {
    const auto& container = View()->PregameShopContainer();
    // The kinds of shop differ only in template and controller. The result is false if the
    // container or the template is missing, or if ShowIn() reports failure.
    const auto show = [&](const std::shared_ptr<const stage::Template>& look, const auto& panel) {
        return container && look && panel->ShowIn(container->GetObject(), *look);
    };
    switch (type) {
        case PregameShopType::LuckyNumbers:
            return show(View()->PregameShopLucky(), Create<PregameShopLuckyController>());
        case PregameShopType::PickerType:
            return show(View()->PregameShopPickers(), Create<PregameShopPickersController>());
        case PregameShopType::SerialType:
            return show(View()->PregameShopSerials(), Create<PregameShopSerialsController>());
        case PregameShopType::Unknown: break;
    }
    return false;
}

void PreGameController::TryBeginRound(const RoomData& room) {
    // The server may be running a game for which the player has no cards. If they bought cards for
    // game 7 while game 6 is being played, the panel stays until the current game is 7.
    if (room.ServerRoomState == ServerRoomState::Game && room.CurrentGameId == room.BoughtGameId)
        GetFeature<RoomFeature>()->ChangeRoomState(RoomSubState::Game);
}

}  // namespace Engine
