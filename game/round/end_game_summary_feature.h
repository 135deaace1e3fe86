// What a round brought: the server sums it up, a ride shows it, and then it is the player's. He gets it whatever
// becomes of the ride.
//
// Nothing hangs on the ride: what is left of it happens when another state of the game is reached. What follows a
// round's rewards, such as a minigame's, is a step in the list EndGame of game/shell/steps.cpp. ride/round_rewards.cpp
// says what lies on the street.
#pragma once

#include <deque>
#include <memory>
#include <utility>

#include "framework/core/base_feature.h"
#include "framework/core/socket_service.h"
#include "framework/engine.h"

namespace Foundation {
class LoadingScreenController;
}
namespace pellavo {
class GameSummaryResponse;
class Items;
}  // namespace pellavo

namespace Engine {

class PendingReward;
struct GameContentRoom;

struct EndGameData {
    // Where it was played.
    const GameContentRoom* Room = nullptr;
    // Empty before the first round has ended.
    std::shared_ptr<const pellavo::GameSummaryResponse> Response;
    // Of the round that has just ended, not one that came by mail.
    bool IsOfThisRound = false;
    // His, before it counts.
    int LevelBefore = 0;
};

class EndGameSummaryFeature final : public BaseFeature {
public:
    // Data() is that of a round which has just ended, or has come by mail.
    stage::Event<> OnRideBegins;
    // The car comes to a halt.
    stage::Event<> OnStopCar;
    // The player has seen what he won, or will not see it any more. Level and experience are counted.
    stage::Event<> OnRideFinished;
    // Mail that waited for the end of a round may show itself.
    stage::Event<> OnBulletinMessageReceived;

    EndGameSummaryFeature();

    // Of the last round. It stays until the next one has ended.
    const EndGameData& Data() const { return _data; }
    // What the levels bring that he reaches by it.
    pellavo::Items PrizesOfLevels() const;
    // What it won. Nothing once that has been settled.
    const std::shared_ptr<PendingReward>& Reward() const { return _reward; }

    // Ends the player's round, and takes him to the ride.
    void GetGameSummary();
    // That came by mail.
    void OnReceiveGameSummary(const pellavo::GameSummaryResponse& summary, int roomId);

    void StopCar() { OnStopCar.Raise(); }
    void FinishRide();
    // For which he has all tokens now. When it can't start, he goes to the lobby.
    void StartMinigame();
    // Whether any mail waited.
    bool TryInvokeBulletins();

private:
    void Initialize() override;
    void OnDispose() override;
    void OnGetGameSummary(const ApiResponse<pellavo::GameSummaryResponse>& answer);
    // Those that came by mail ride home one after the other, and never while cards of the player's wait or play.
    void ShowMailed();
    void SetGameSummary(EndGameData data, std::shared_ptr<PendingReward> reward);
    // Does what is left of ride and claim: once, and whatever the player has seen of it.
    void Settle();
    // As soon as he has left the ride.
    void TryGoToLobby();
    void AnnounceLevel(int previous, const pellavo::GameSummaryResponse& summary) const;
    void AnnounceRooms(int previous) const;

    EndGameData _data;
    std::shared_ptr<PendingReward> _reward;
    bool _isRideToFinish = false;
    bool _isToGoToLobby = false;
    std::deque<std::pair<EndGameData, std::shared_ptr<PendingReward>>> _mailed;
    stage::Subscription _ride;
    std::shared_ptr<LoadingScreenController> _loadingScreen;
};

}  // namespace Engine
