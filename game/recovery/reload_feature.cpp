#include "game/recovery/reload_feature.h"

#include "framework/core/client.h"
#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "framework/states/fsm.h"
#include "framework/ui/popups/popup_service.h"
#include "game/inventory/trade_feature.h"
#include "game/minigames/square_minigame_feature.h"
#include "game/player/user_state_feature.h"
#include "game/recovery/swap_confirm.h"
#include "game/round/room_feature.h"
#include "game/sagas/saga_feature.h"
#include "game/session/server_service.h"
#include "stage/core/stage.h"
#include "stage/system/preferences.h"

namespace Engine {

namespace {

constexpr const char* StateKey = "reload_state";
constexpr const char* RoomKey = "reload_room_state";
constexpr const char* SagaKey = "reload_saga_state";
// The preference with the id of the player whose room or saga is stored. For other players, the stored room or saga is
// ignored.
constexpr const char* PlayerKey = "reload_player";
// Don't take the player out of the room if the next round begins within this many seconds.
constexpr int LastCall = 10;

}  // namespace

void ReloadFeature::Initialize() {
    Keep(GetFeature<TradeFeature>()->OnAnswered.Subscribe([this](int errorCode) { OnTradeAnswered(errorCode); }));
    Keep(GetSocketService()->OnConnectionStatusChange.Subscribe([this](const auto&) {
        if (_isAnswerMissing) TryReload();
    }));
    Keep(GetFeature<RoomFeature>()->OnRoomStateChanged.Subscribe([this](RoomSubState) { TryReload(); }));
    Keep(GetService<ServerService>()->OnConnectionIsAboutToClose.Subscribe([this] {
        Debugger::Log("[Feature][Reload] OnConnectionIsAboutToClose");
        _isAnnounced = true;
        TryReload();
    }));
    Keep(GetService<ClientFSM>()->OnStateChange.Subscribe([this](FSMState&) { TryReload(); }));
    Keep(GetPopupService()->OnPopupClosed.Subscribe([this](const PopupControllerBase& popup) {
        // The popup that asks for confirmation closes when the player goes to another screen. Forget the closed popup,
        // so that a new one can be shown there.
        if (&popup == _confirmation.get()) _confirmation.reset();
        else TryReload();
    }));
}

bool ReloadFeature::IsForbiddenReloadState(StateId state) const {
    if (state == StateId::EndGame) return true;
    if (state != StateId::Room) return false;
    const auto room = GetFeature<RoomFeature>();
    switch (room->CurrentRoomSubState()) {
        case RoomSubState::Game: return true;
        case RoomSubState::PurchaseCards: return GetFeature<SquareMinigameFeature>()->IsMinigameWorking();
        case RoomSubState::PreGame: break;
    }
    return room->Data() && room->Data()->ServerRoomState == ServerRoomState::InterMission &&
           room->Data()->IntermissionTimer <= LastCall;
}

void ReloadFeature::TryReload() {
    const auto fsm = GetService<ClientFSM>();
    const bool isWanted = _isAnnounced || _isAnswerMissing;
    if (!isWanted || _confirmation || !fsm->CurrentState() || fsm->IsInTransition()) return;
    const auto state = static_cast<StateId>(fsm->CurrentState()->StateId());
    if (IsForbiddenReloadState(state)) return;
    if (_isAnswerMissing) return TryRestartAfterLostTrade(state);
    SaveReloadState();
    GetFeature<RoomFeature>()->IsActiveRoom() ? LeaveRoom() : ShowConfirmationPopup();
}

void ReloadFeature::OnTradeAnswered(int errorCode) {
    if (errorCode != NoAnswer) return;
    _isAnswerMissing = true;
    TryReload();
}

void ReloadFeature::TryRestartAfterLostTrade(StateId state) {
    // Wait for a connection: without one, the player couldn't get back into the game.
    if (GetSocketService()->ConnectionStatus() != SocketConnectionStatus::Connected) return;
    // If the player has bought cards, wait until their round is over.
    if (state == StateId::Room && GetFeature<RoomFeature>()->CurrentRoomSubState() == RoomSubState::PreGame) return;
    SaveReloadState();
    Client::RestartApplication("No answer about what the player owns - needs restart");
}

// Takes the player to the lobby, where the confirmation is shown.
void ReloadFeature::LeaveRoom() {
    GetFeature<RoomFeature>()->LeaveRoom(WhileAlive([this](const Result<>& left) {
        const auto fsm = GetService<ClientFSM>();
        if (left.Success() && !fsm->IsInTransition()) fsm->PerformTransition(StateTransitionId::ToLobby);
    }));
}

void ReloadFeature::ShowConfirmationPopup() {
    _confirmation = Create<SwapConfirmController>();
    _confirmation->Init([] { Client::RestartApplication("Server - on connection is about to close"); });
    GetPopupService()->Show(_confirmation,
        {.AllowedClosingByHotkey = false, .CloseOnBlockerClick = false, .CloseReaction = PopupCloseReaction::None});
}

// Returning to the same room or saga after a restart

void ReloadFeature::SaveReloadState() const {
    const auto room = GetFeature<RoomFeature>();
    const auto& state = GetService<ClientFSM>()->CurrentState();
    const GameContentSaga* const saga =
        state && state->Is(StateId::Saga) ? GetFeature<SagaFeature>()->CurrentSaga() : nullptr;
    if (!room->IsActiveRoom() && !saga) return;
    auto& preferences = stage::Get<stage::Preferences>();
    if (room->IsActiveRoom()) {
        preferences.SetInt(StateKey, static_cast<int>(StateId::Room));
        preferences.SetInt(RoomKey, room->Data()->RoomId);
    } else {
        preferences.SetInt(StateKey, static_cast<int>(StateId::Saga));
        preferences.SetString(SagaKey, saga->Hri);
    }
    preferences.SetInt(PlayerKey, GetFeature<UserStateFeature>()->GetUserId());
    preferences.Save();
}

bool ReloadFeature::IsReturnPending() const { return stage::Get<stage::Preferences>().GetInt(StateKey, -1) >= 0; }

bool ReloadFeature::IsRecoverable(StateId state) const {
    auto& preferences = stage::Get<stage::Preferences>();
    if (preferences.GetInt(StateKey, -1) != static_cast<int>(state)) return false;
    preferences.Delete(StateKey);
    return preferences.GetInt(PlayerKey) == GetFeature<UserStateFeature>()->GetUserId();
}

std::optional<int> ReloadFeature::TryRecoverReloadRoomState() {
    const int roomId = stage::Get<stage::Preferences>().GetInt(RoomKey, -1);
    return roomId > 0 && IsRecoverable(StateId::Room) ? std::optional(roomId) : std::nullopt;
}

std::optional<std::string> ReloadFeature::TryRecoverReloadSagaState() {
    const std::string saga = stage::Get<stage::Preferences>().GetString(SagaKey);
    return !saga.empty() && IsRecoverable(StateId::Saga) ? std::optional(saga) : std::nullopt;
}

}  // namespace Engine
