#include "game/room/saga/saga_room_controller.h"

#include "framework/logs/debugger.h"
#include "framework/ui/popups/popup_service.h"
#include "game/catalogue/room.h"
#include "game/collections/collection_feature.h"
#include "game/room/saga/room_rotation.h"
#include "game/round/card_purchase_feature.h"
#include "game/round/room_feature.h"
#include "game/sagas/saga_feature.h"
#include "game/sagas/saga_track_room_rotation_controller.h"

namespace Engine {

void SagaRoomController::OnInitialize(ResultCallback operationComplete) {
    const auto room = GetFeature<RoomFeature>();
    const GameContentSagaTrack* const track = GetFeature<SagaFeature>()->CurrentTrack();
    if (!track) {
        Debugger::LogError("[Controller][SagaRoom] _currentRotation == null", std::to_string(room->Data()->RoomId));
        return operationComplete({});
    }
    _currentRotation = track->RoomRotationController();
    Keep(_currentRotation->OnCycleUpdated.Subscribe([this] { GoOn(); }));
    Keep(room->OnRoomStateChanged.Subscribe([this](RoomSubState) { GoOn(); }));
    // Check again after each purchase of cards: GoOn does nothing while one is under way. If the server has refused the
    // cards, the player may have to leave the room now.
    Keep(GetFeature<CardPurchaseFeature>()->OnCardsPurchaseCompleted.Subscribe(
        [this](const Result<>&, RoomData*) { GoOn(); }));
    Keep(GetFeature<CollectionFeature>()->OnSetCompleted.Subscribe([this](const CompletedSet& completed) {
        // Ignore a jigsaw that was completed in a round: EndGameController then takes the player out of the room.
        _isStopDone |=
            completed.CollectionId == GetFeature<RoomFeature>()->Data()->GcContinentRoom->CollectionId && IsFree();
    }));
    Keep(GetPopupService()->OnNoMorePopupsToShow.Subscribe([this] { GoOn(); }));
    Keep(GetFeature<SagaFeature>()->OnSagaStateChanged.Subscribe([this](const GameContentSaga&) { GoOn(); }));
    if (_currentRotation->RotationFetchNeeded()) _currentRotation->Fetch();
    operationComplete({});
}

bool SagaRoomController::IsFree() const {
    return GetFeature<RoomFeature>()->CurrentRoomSubState() == RoomSubState::PurchaseCards &&
           !GetFeature<CardPurchaseFeature>()->IsPurchasingCards();
}

void SagaRoomController::GoOn() {
    const auto room = GetFeature<RoomFeature>();
    const auto popups = GetPopupService();
    if (_isLeaving || !_currentRotation || !room->IsActiveRoom() || !IsFree()) return;
    const auto sagas = GetFeature<SagaFeature>();
    const bool isOver = !sagas->IsOpen(*sagas->CurrentSaga());
    // Leave the room if the saga is over, or if the player has completed the jigsaw of the current stop. After a
    // jigsaw, wait until no popup is open, so that the player sees the prize first.
    if (isOver || (_isStopDone && !popups->IsActiveAnyPopup() && !popups->IsLoadingAnyPopup())) {
        _isLeaving = true;
        return room->LeaveRoom();
    }
    const int next = _currentRotation->CurrentCycle.RoomId;
    if (next == 0 || next == room->Data()->RoomId) return;
    _isLeaving = true;
    room->ForceJoinRoom(next);
}

void SagaRoomController::ShowInfoPopup() {
    GoOn();
    const int roomId = GetFeature<RoomFeature>()->Data()->RoomId;
    const auto sagas = GetFeature<SagaFeature>();
    if (_isLeaving || !_currentRotation || _currentRotation->IsSingleRotation()) return;
    if (std::exchange(sagas->LastSagaInfoRoomId, roomId) == roomId) return;
    GetPopupService()->Show(GetControllerFactory()->Create<RoomRotationPopupController>(), {.WaitsWhileBusy = true});
}

}  // namespace Engine
