/*
 * Adapts the bar to the moment at which its view loads: the parent state, the platform and the
 * tutorial decide once which parts are hidden or disabled. Only the room's state is followed
 * afterwards, through a subscription that clears the currencies away when a round begins. Three
 * controllers are registered for the same view type; they share this code and differ in the name
 * of their asset.
 */
#include "game/lobby/top_panel.h"

#include "framework/core/ab_testing_service.h"
#include "framework/platform/device_service.h"
#include "framework/states/fsm_state.h"
#include "game/guide/tutorial_feature.h"
#include "game/lobby/top_panel_view.h"
#include "game/round/room_feature.h"
#include "game/session/state_ids.h"

namespace Engine {

REGISTER_SCREEN(TopPanelView, TopPanelController);
REGISTER_SCREEN(TopPanelView, TopPanelRoomController);
REGISTER_SCREEN(TopPanelView, TopPanelTreasureIslandController);

namespace {

constexpr BingoActions NotInRounds[] = {BingoActions::ShowDailyClaim, BingoActions::ShowPiggyBankPopup};
// These buttons stay visible and only stop reacting, whereas those in NotInRounds are hidden.
constexpr BingoActions NotInTutorial[] = {BingoActions::showGaragePopup, BingoActions::ShowInbox,
    BingoActions::ShowFriendsList, BingoActions::ShowPassportPopup, BingoActions::ShowSettingsMenu,
    BingoActions::ShowDefaultStore};

}  // namespace

void TopPanelController::SetActionButtonActive(BingoActions action, bool isActive) {
    // An entry of the list may be empty, hence the check before its action is read.
    for (const auto& button : View()->ActionButtons)
        if (button && button->ActionType() == action) button->GetObject().SetActive(isActive);
}

void TopPanelController::SetActionButton(BingoActions action, bool isInteractable) {
    for (const auto& button : View()->ActionButtons)
        if (button && button->ActionType() == action) button->SetInteractable(isInteractable);
}

void TopPanelController::OnViewLoaded() {
    const auto rooms = GetFeature<RoomFeature>();
    Keep(rooms->OnRoomStateChanged.Subscribe([this, room = rooms.get()](RoomSubState) {
        // The event's argument is ignored in favour of the feature's current state. The view may
        // be absent when the event arrives.
        if (room->CurrentRoomSubState() != RoomSubState::Game || !View()) return;
        View()->OnStartGameplayState();
        if (View()->CurrenciesPanel) View()->CurrenciesPanel->Hide();
    }));
    // A template without this part is skipped. On other platforms the flag is not even read.
    if (const auto& sales = View()->WebappSales())
        sales->SetActive(GetService<DeviceService>()->GetPlatformType() == PlatformAppType::Webapp &&
                         GetService<ABTestingService>()->FlagEnabled("top_panel_webapp_sales"));

    const auto state = ParentState();
    if (state && (state->Is(StateId::Room) || state->Is(StateId::Saga)))
        for (const BingoActions action : NotInRounds) SetActionButtonActive(action, false);
    // After a round, the prizes fly to the counters. A note beside them would cover the counters, so the ride has a
    // place of its own for notes.
    if (state && state->Is(StateId::EndGame)) View()->PlaceForNotes()->Hide();
    if (GetFeature<TutorialFeature>()->IsTutorialUILock())
        for (const BingoActions action : NotInTutorial) SetActionButton(action, false);
}

}  // namespace Engine
