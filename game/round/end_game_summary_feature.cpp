#include "game/round/end_game_summary_feature.h"

#include "framework/core/action_service.h"
#include "framework/core/client.h"
#include "framework/core/mono_service.h"
#include "framework/logs/debugger.h"
#include "framework/states/fsm.h"
#include "framework/states/loading_screen.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/room.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/trade_feature.h"
#include "game/mail/inbox_feature.h"
#include "game/player/user_level_feature.h"
#include "game/round/board_feature.h"
#include "game/round/card_purchase_feature.h"
#include "game/round/daub_feature.h"
#include "game/round/room_feature.h"
#include "game/session/bingo_actions.h"
#include "game/session/bingo_analytics.h"
#include "game/session/state_ids.h"
#include "protocol/cmdDataGameSummary.pb.h"

namespace Engine {

namespace {

// Whether the player has cards for a round, or is buying some.
bool HasCards(const RoomFeature& room, const CardPurchaseFeature& purchases) {
    return room.IsActiveRoom() &&
           (room.CurrentRoomSubState() != RoomSubState::PurchaseCards || purchases.IsPurchasingCards());
}

// Returns the items that the player claims after the ride. Leaves out items that other features deposit: this round's
// minigame tokens, and everything for the treasure island.
pellavo::Items ItemsToClaim(const pellavo::GameSummaryResponse& summary, bool isOfThisRound) {
    pellavo::Items items = summary.finalitems();
    if (!items.has_container()) return items;
    auto& container = *items.mutable_container();
    if (isOfThisRound) container.mutable_artifacts()->clear_minigametokens();
    auto& currencies = *container.mutable_currencies();
    currencies.clear_treasureislandkeys();
    currencies.clear_treasureislandkeyfragments();
    currencies.clear_treasureislandbonuschestpaidrewardentitlements();
    return items;
}

}  // namespace

EndGameSummaryFeature::EndGameSummaryFeature()
    : _data{.Response = std::make_shared<const pellavo::GameSummaryResponse>()} {}

void EndGameSummaryFeature::Initialize() {
    Keep(GetFeature<InboxFeature>()->OnGameSummaryReceive.Subscribe(
        [this](const pellavo::GameSummaryResponse& summary, int roomId) { OnReceiveGameSummary(summary, roomId); }));
    // In any state except EndGame, the ride is over or never began: deposit the prizes that are still left.
    Keep(GetService<ClientFSM>()->OnStateChange.Subscribe([this](const FSMState& state) {
        if (state.Is(StateId::EndGame)) return;
        Settle();
        GetMonoService()->WaitForUpdateFrames(1, WhileAlive([this] {
            TryInvokeBulletins();
            TryGoToLobby();
            ShowMailed();
        }));
    }));
    Keep(GetFeature<CardPurchaseFeature>()->OnAnswered.Subscribe([this] { ShowMailed(); }));
}

void EndGameSummaryFeature::OnDispose() {
    if (_loadingScreen) _loadingScreen->Dispose();
}

void EndGameSummaryFeature::GetGameSummary() {
    pellavo::GameSummaryRequest request;
    request.set_gameid(GetFeature<RoomFeature>()->Data()->BoughtGameId);
    const auto daubs = GetFeature<DaubFeature>();
    const auto unsent = daubs->DaubsCache();
    for (const auto& [position, card] : GetFeature<BoardFeature>()->Data()->Cards()) {
        auto& marked = (*request.mutable_cards())[std::to_string(position)];
        if (const auto* numbers = unsent.Find(position))
            marked.mutable_marked_numbers()->Add(numbers->begin(), numbers->end());
    }
    daubs->ClearDaubsCache();
    GetService<BingoAnalyticsService>()->Emit(EventName::game_end_summary, EventCategory::intent);
    _loadingScreen = GetService<LoadingScreenService>()->CreateLoadingScreen();
    _loadingScreen->ShowLoadingScreen();
    // Use TradeFeature, which waits until an earlier purchase has been answered. Otherwise that answer could set a
    // balance that lacks the round's prizes.
    GetFeature<TradeFeature>()->Emit<pellavo::GameSummaryResponse>(
        request, WhileAlive([this, played = GetFeature<RoomFeature>()->Data()](const auto& answer) {
            std::exchange(_loadingScreen, nullptr)->HideLoadingScreen({}, true);
            const auto room = GetFeature<RoomFeature>();
            const bool isStillThere = room->IsActiveRoom() && room->Data() == played;
            if (isStillThere || answer.ErrorCode() == NoAnswer) return OnGetGameSummary(answer);
            // If the player has already left the room, the server refuses the request, and sends the summary to the
            // inbox instead.
            if (answer.Failed()) return;
            _mailed.emplace_back(EndGameData{played->GcContinentRoom, answer.SharedData(), false},
                GetService<InventoryBingoService>()->Grant(ItemsToClaim(answer.Data(), false)));
            ShowMailed();
        }));
}

void EndGameSummaryFeature::OnGetGameSummary(const ApiResponse<pellavo::GameSummaryResponse>& answer) {
    const auto room = GetFeature<RoomFeature>();
    if (answer.Success())
        return SetGameSummary({room->Data()->GcContinentRoom, answer.SharedData(), true},
            GetService<InventoryBingoService>()->Grant(ItemsToClaim(answer.Data(), true)));
    GetService<BingoAnalyticsService>()->Emit(EventName::game_end_summary, EventCategory::failed);
    Debugger::LogError("[Feature][EGS] OnGetGameSummary: response failed");
    // Without an answer, the client can't know whether the server has paid the prizes. Restart to load what the player
    // owns.
    if (answer.ErrorCode() == NoAnswer) return Client::RestartApplication("No summary of the round - needs restart");
    GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
    // LeaveRoom refuses while a minigame is waiting for the end of this round. LeaveInstance doesn't, and brings the
    // player back into the same room.
    room->MustStay() ? room->LeaveInstance() : room->LeaveRoom();
}

void EndGameSummaryFeature::OnReceiveGameSummary(const pellavo::GameSummaryResponse& summary, int roomId) {
    const GameContentRoom* const room = GetFeature<GameContentFeature>()->GetGameContentModel().Rooms.Find(roomId);
    if (!room)
        return Debugger::LogError("[Feature][EGS] Failed to find a room by id", "Room Id: " + std::to_string(roomId));
    const auto mailed = std::make_shared<pellavo::GameSummaryResponse>(summary);
    // Remove the piggy bank's progress from the old summary: it may have changed since that round.
    mailed->clear_pigbankprogress();
    _mailed.emplace_back(
        EndGameData{room, mailed, false}, GetService<InventoryBingoService>()->Grant(ItemsToClaim(summary, false)));
    ShowMailed();
}

void EndGameSummaryFeature::ShowMailed() {
    const auto room = GetFeature<RoomFeature>();
    const auto fsm = GetService<ClientFSM>();
    const FSMState& state = *fsm->CurrentState();
    // Don't start a ride from the treasure island.
    if (_mailed.empty() || _isRideUnfinished || fsm->IsInTransition() || state.Is(StateId::EndGame) ||
        state.Is(StateId::TreasureIsland) || HasCards(*room, *GetFeature<CardPurchaseFeature>()))
        return;
    auto [next, reward] = std::move(_mailed.front());
    _mailed.pop_front();
    SetGameSummary(std::move(next), std::move(reward));
}

void EndGameSummaryFeature::SetGameSummary(EndGameData data, std::shared_ptr<PendingReward> reward) {
    Settle();
    _data = std::move(data);
    _data.LevelBefore = GetFeature<UserLevelFeature>()->Userlevel();
    _isRideUnfinished = true;
    _ride = GetPopupService()->MarkBusy();
    _reward = std::move(reward);
    GetService<BingoAnalyticsService>()->Emit(EventName::game_end_summary, EventCategory::completed);
    GetService<ClientFSM>()->PerformTransition(StateTransitionId::ToEndGame);
    OnRideBegins.Raise();
}

pellavo::Items EndGameSummaryFeature::PrizesOfLevels() const {
    return GetFeature<UserLevelFeature>()->PrizesOfLevels(
        _data.LevelBefore, _data.Response->finaluserstate().level().current());
}

void EndGameSummaryFeature::FinishRide() {
    if (!std::exchange(_isRideUnfinished, false)) return;
    _ride.End();
    GetFeature<UserLevelFeature>()->OnRideFinished(*_data.Response);
    OnRideFinished.Raise();
}

void EndGameSummaryFeature::GoToLobbyAfterRide() {
    _mustGoToLobby = true;
    TryGoToLobby();
}

void EndGameSummaryFeature::TryGoToLobby() {
    const auto fsm = GetService<ClientFSM>();
    if (!_mustGoToLobby || fsm->IsInTransition() || fsm->CurrentState()->Is(StateId::EndGame)) return;
    _mustGoToLobby = false;
    // Stay if the player has bought cards for the next round in the meantime.
    if (!HasCards(*GetFeature<RoomFeature>(), *GetFeature<CardPurchaseFeature>()))
        GetService<IActionService>()->RunAction(BingoActions::GoToLobby);
}

bool EndGameSummaryFeature::TryInvokeBulletins() {
    const bool isAwaited = OnBulletinMessageReceived.HasSubscribers();
    OnBulletinMessageReceived.Raise();
    return isAwaited;
}

void EndGameSummaryFeature::Settle() {
    FinishRide();
    if (const auto reward = std::exchange(_reward, nullptr)) reward->Deposit();
}

}  // namespace Engine
