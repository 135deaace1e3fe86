#include "game/room/room_states_controller.h"

#include "framework/logs/debugger.h"
#include "framework/ui/popups/popup_service.h"
#include "game/daubers/dauber_feature.h"
#include "game/recovery/reload_feature.h"
#include "game/room/game_state.h"
#include "game/room/purchase/purchase_cards.h"
#include "game/round/card_purchase_feature.h"
#include "game/round/room_feature.h"
#include "stage/core/enum.h"

namespace Engine {

void RoomStatesController::OnInitialize(ResultCallback operationComplete) {
    _onComplete = std::move(operationComplete);
    const auto room = GetFeature<RoomFeature>();
    Keep(room->OnRoomStateChanged.Subscribe([this](RoomSubState state) { Enter(state); }));
    room->ChangeRoomState(RoomSubState::PurchaseCards);
}

void RoomStatesController::Enter(RoomSubState state) {
    _cardsInPlay = state == RoomSubState::PurchaseCards ? stage::Subscription() : GetPopupService()->MarkBusy();
    switch (state) {
        case RoomSubState::PurchaseCards: return Install(Create<PurchaseCardsState>(), state);
        case RoomSubState::PreGame: return OnStateInitialized.Raise(state);
        case RoomSubState::Game: return Install(Create<GameState>(), state);
    }
}

void RoomStatesController::Install(std::shared_ptr<IRoomStateController> controller, RoomSubState state) {
    if (_currentState) _currentState->Dispose();
    _currentState = std::move(controller);
    _currentState->Initialize(InAnyCase([this, state](const Result<>& result) {
        // The first state appears together with the room, without a transition of its own.
        if (const auto onComplete = std::exchange(_onComplete, {})) onComplete(result);
        else if (!IsDisposed()) _currentState->StartAutoInTransition();
        if (result.Failed() || IsDisposed()) return;
        OnStateInitialized.Raise(state);
        GetFeature<RoomFeature>()->RoomStateInitialized(state);
    }));
}

void RoomStatesController::HandleBackButton() {
    if (_currentState) _currentState->HandleBackButton();
}

void PurchaseCardsState::OnInitialize(ResultCallback operationComplete) {
    const auto room = GetFeature<RoomFeature>();
    const auto purchases = GetFeature<CardPurchaseFeature>();
    Keep(purchases->OnCardsPurchaseCompleted.Subscribe([room, purchases](const Result<>&, const RoomData* bought) {
        if (!bought) return;
        room->ChangeRoomState(purchases->CanJoinRoomAfterPurchaseCards() ? RoomSubState::Game : RoomSubState::PreGame);
    }));
    Keep(room->OnInstanceClosingStateChange.Subscribe(
        [this](InstanceClosingState state) { OnInstanceClosingStateChange(state); }));
    // If the server is closing this instance of the room, the player has to leave it, but a minigame may have kept them
    // here. Leave when the minigame's last popup closes, unless the player has bought cards by then.
    Keep(GetPopupService()->OnPopupClosed.Subscribe([this, room](const PopupControllerBase&) {
        if (room->CurrentRoomSubState() == RoomSubState::PurchaseCards) LeaveClosingInstance();
    }));
    _serverState = room->OnChangeStateCompleted.Subscribe([room, purchases](RoomData& data) {
        if (data.ServerRoomState == ServerRoomState::Game && purchases->CanJoinRoomAfterInstanceStateChange())
            room->ChangeRoomState(RoomSubState::Game);
    });
    Keep(room->OnRoomStateChanged.Subscribe([this](RoomSubState state) {
        if (state == RoomSubState::PreGame) _serverState.End();
    }));

    const auto purchase = Create<PurchaseCardsController>();
    CreateOperationQueue(true)
        .ThenOptional([this](ResultCallback done) { GetFeature<DauberFeature>()->LoadConfigurations(std::move(done)); })
        .And([purchase](ResultCallback done) { purchase->Initialize(std::move(done)); })
        .Then([this](const ResultCallback& done) {
            LeaveClosingInstance();
            done({});
        })
        .Finally(std::move(operationComplete))
        .Run("Purchase cards state");
}

void PurchaseCardsState::HandleBackButton() {
    // Stay in the room if a popup covers it: some popups ignore the back button.
    if (!GetPopupService()->IsActiveAnyPopup()) GetFeature<RoomFeature>()->LeaveRoom();
}

void PurchaseCardsState::LeaveClosingInstance() {
    const auto room = GetFeature<RoomFeature>();
    if (room->InstanceClosingState() != InstanceClosingState::InstanceAboutToClose ||
        GetFeature<ReloadFeature>()->IsForbiddenReloadState(StateId::Room))
        return;
    ShowLoadingScreen();
    // Mark the player as busy until they are back in the room. Popups that are requested in the meantime, such as a
    // minigame's next prize, then wait.
    Keep(GetPopupService()->MarkBusy());
    room->LeaveInstance();
}

void PurchaseCardsState::OnInstanceClosingStateChange(InstanceClosingState state) {
    Debugger::Log("[Feature][Room] OnInstanceClosingStateChange, " + stage::EnumName(state));
    if (state == InstanceClosingState::Idle) {
        HideLoadingScreen();
        GetFeature<RoomFeature>()->ChangeRoomState(RoomSubState::PurchaseCards);
    } else {
        LeaveClosingInstance();
    }
}

}  // namespace Engine
