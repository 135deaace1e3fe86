// The player's stay in a room: joins it, buys cards, follows what the server tells of it, leaves it.
//
// Everything else in the round reads Data() and listens here.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/socket_service.h"
#include "framework/core/timer_service.h"
#include "game/round/room_data.h"
#include "stage/core/ref.h"

namespace pellavo {
class InstanceAboutToClose;
class RoomInfoResponse_RoomData_CardPrice_CardNum;
class RoomInfoResponse_RoomData_MinigameToken_CardsNum;
}  // namespace pellavo

namespace Engine {

class BoardBaseView;
class CardBaseView;
class PowerUpBaseView;
class PurchaseCardsView;
class RoomView;
class SquareCompoundPatternView;

class RoomFeature final : public BaseFeature {
public:
    using CardPrice = pellavo::RoomInfoResponse_RoomData_CardPrice_CardNum;
    using MiniGameTokens = pellavo::RoomInfoResponse_RoomData_MinigameToken_CardsNum;

    RoomFeature();
    ~RoomFeature() override;

    stage::Event<RoomData&> OnJoinRoomCompleted;
    stage::Event<RoomData&> OnRoomLeft;
    // Without room data when the purchase failed. The answer may be a success even so: then nobody can win here, and
    // the player is led out and told.
    stage::Event<const ApiResponse<pellavo::PurchaseCardsResponse>&, RoomData*> OnCardsPurchaseCompleted;
    // What the server told has been applied. A round that begins while cards are bought is announced after their
    // answer.
    stage::Event<RoomData&> OnChangeStateCompleted;
    stage::Event<RoomData&> OnChangeBingoCompleted;
    stage::Event<RoomData&> OnChangeInfoCompleted;
    stage::Event<RoomData&> OnInterMissionTimerChanged;
    stage::Event<RoomData&> OnInterMissionTimerEnded;
    stage::Event<RoomData&> OnInitialDelayFinished;
    stage::Event<Engine::InstanceClosingState> OnInstanceClosingStateChange;

    stage::Event<RoomSubState> OnRoomStateChanged;
    stage::Event<RoomSubState> OnRoomStateInitialized;
    stage::Event<GameSubState> OnGameSubStateChanged;
    stage::Event<> OnRoundSkipped;

    // Nothing before the first join. It stays after the room was left.
    const std::shared_ptr<RoomData>& Data() const { return _data; }
    bool IsActiveRoom() const { return _isActiveRoom; }
    Engine::InstanceClosingState InstanceClosingState() const { return _instanceClosingState; }

    // `friendsInstance`: where a friend plays, to join him there.
    void JoinRoom(int roomId, ResultCallback onComplete = {}, const std::optional<std::string>& friendsInstance = {});
    // Leaves another room first.
    void ForceJoinRoom(int roomId, ResultCallback onComplete = {});
    // With a callback, the caller decides where the player goes next.
    void LeaveRoom(ResultCallback onComplete = {});
    // The server closes the instance: the player comes back into the same room.
    void LeaveInstance();

    // Buying cards. The outcome comes as OnCardsPurchaseCompleted.
    void PurchaseCards(int count);
    bool IsPurchasingCards() const { return _isPurchasing; }
    // Whether the cards just bought play in the round that runs, or wait for the next one.
    bool CanJoinRoomAfterPurchaseCards() const;
    // Whether the round that has begun is the one they were bought for.
    bool CanJoinRoomAfterInstanceStateChange() const;
    bool IsCurrentUserPresentInGameIds() const;
    bool IsCardPriceCoins() const;

    // At the current stake, for so many cards; nothing where the room says nothing.
    const CardPrice* GetCardsNumByIndex(std::optional<int> cardsNumber) const;
    std::optional<int> TryGetCollectibles(int cardsNumber) const;
    std::optional<int> TryGetChests(int cardsNumber) const;
    const MiniGameTokens* TryGetMiniGameTokens(int cardsNumber) const;
    std::shared_ptr<const CardMinigameGameConfigModel> TryGetCardMinigameGameConfig(int cardsNumber) const;
    // Always succeeds.
    void TryLoadCardMinigameGameAssets(ResultCallback onComplete);

    // The clocks between rounds, and between a round's start and its first ball.
    bool IsIntermissionClientTime() const { return _data && _data->IntermissionTimer >= 0; }
    void RunInterMissionTimer(int seconds);
    void StopInterMissionTimer();
    bool ShouldBeInitialDelayNow() const { return MiliSecondToInitialDelayEnd() > 0; }
    int MiliSecondToInitialDelayEnd() const;

    RoomSubState CurrentRoomSubState() const { return _roomSubState; }
    void ChangeRoomState(RoomSubState state);
    void RoomStateInitialized(RoomSubState state) { OnRoomStateInitialized.Raise(state); }
    GameSubState CurrentGameSubState() const { return _gameSubState; }
    void ChangeSubState(GameSubState state);
    void SkipRound() { OnRoundSkipped.Raise(); }

    // What the room's screens ask for; see game/round/room_queries.cpp.
    stage::Event<> OnRoomThemeChanged;
    stage::Event<int> OnCreateTestMessages;
    stage::Event<int, const std::string&, const std::string&> OnCreateSpecificTestMessage;

    void InitRoomAssetsPool();
    void PrepareRoomAssets(ResultCallback onComplete = {});
    stage::Ref<RoomView> GetRoomView();
    stage::Ref<PowerUpBaseView> GetPowerUpBaseView();
    stage::Ref<PurchaseCardsView> GetPurchaseCardsView();
    stage::Ref<BoardBaseView> GetBoardBaseView();
    // The room's own templates, set by its screen.
    stage::Ref<Engine::CardBaseView> CardBaseView;
    stage::Ref<Engine::SquareCompoundPatternView> SquareCompoundPatternView;
    bool IsCardStandard() const;
    bool IsInScrollGameMode() const;
    bool IsRoomLocked(int roomId) const;
    bool CheckIfRoomHasInfoPopup() const;
    void ShowRoomInfoPopup();
    void TryShowRoomInfoPopup(ResultCallback onComplete);
    std::string ChosenRoomTheme() const;
    void SetRoomTheme(const std::string& theme);
    void CreateTestMessages(int count) { OnCreateTestMessages.Raise(count); }
    void CreateSpecificUserTestMessage(int userId, const std::string& message, const std::string& userName) {
        OnCreateSpecificTestMessage.Raise(userId, message, userName);
    }

    // What the server says. Tests say it themselves.
    void OnJoinedRoom(const RoomData::Joined& joined);
    void OnCardPurchased(const ApiResponse<pellavo::PurchaseCardsResponse>& answer, int count);
    void OnInstanceStateChanged(const ApiResponse<pellavo::InstanceStateChange>& push);
    void OnInstanceInfoChange(const ApiResponse<pellavo::InstanceInfoChange>& push);
    void OnInstanceBingoChange(const ApiResponse<pellavo::InstanceBingoChange>& push);
    void OnInstanceAboutToClose(const ApiResponse<pellavo::InstanceAboutToClose>& push);

private:
    using RoomInfo = std::shared_ptr<const pellavo::RoomInfoResponse_RoomData>;
    struct Joining;
    struct NextRoom {
        int RoomId;
        ResultCallback OnComplete;
    };

    void Initialize() override;
    void OnDispose() override;

    void RefreshRoomInfo();
    // Without info when that fails.
    void GetRoomInfo(int roomId, std::function<void(const Result<>&, RoomInfo)> onComplete);
    void StartJoin(std::shared_ptr<Joining> joining, ResultCallback onComplete);
    void EndJoin(const std::shared_ptr<Joining>& joining, const Result<>& result, const ResultCallback& onComplete);
    void CompleteJoin(const Joining& joining);
    void EnterRoom();
    // What the server tells of it, to be applied now or later.
    stage::Subscriptions ListenToInstance(const std::function<void(std::function<void()> apply)>& onPush);
    void SendLeaveRequest();
    void OnLeftRoom(const Result<>& answer);
    void ComeBack(int roomId);

    // Says what is wrong with the answer; empty when nothing is.
    std::string FindFault(const ApiResponse<pellavo::PurchaseCardsResponse>& answer, int count) const;
    void SettleBalances(const pellavo::PurchaseCardsResponse& answer) const;
    bool BuildRound(const std::shared_ptr<const pellavo::PurchaseCardsResponse>& answer, int count);
    void LeaveBrokenRoom();

    void EndInterMission(double end);
    void StartInitialDelay();
    void StopInitialDelay();

    std::shared_ptr<RoomData> _data;
    bool _isActiveRoom = false;
    Engine::InstanceClosingState _instanceClosingState = Engine::InstanceClosingState::Idle;
    RoomSubState _roomSubState = RoomSubState::PurchaseCards;
    GameSubState _gameSubState = GameSubState::Default;
    std::set<int> _shownInfoPopupsInRooms;

    std::shared_ptr<Joining> _joining;
    // Of this player, until his level changes.
    std::map<int, RoomInfo> _roomInfos;
    // From the join until the room is left.
    stage::Subscriptions _pushes;

    bool _isLeavingRoom = false;
    std::vector<ResultCallback> _onLeftRoom;
    // To be joined as soon as this one is left.
    std::optional<NextRoom> _nextRoom;
    stage::Subscription _stateReached;

    bool _isPurchasing = false;
    // When the last purchase was sent.
    ServerRoomState _stateBeforeCardPurchasing = ServerRoomState::Idle;
    // A round has begun meanwhile, and nobody was told.
    bool _hasStateToAnnounce = false;

    TimerPtr _interMissionTimer, _initialDelayTimer;
};

}  // namespace Engine
