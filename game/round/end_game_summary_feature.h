// The result of a round, which the server sends as a summary. After a round, the player's car drives past the prizes
// (the ride), and the player claims them.
//
// The player gets all prizes, even those that they haven't claimed: they are deposited as soon as the game leaves the
// state EndGame. Steps after the ride, such as those of minigames, are in the list EndGame of game/shell/steps.cpp.
// game/round_end/ride/round_rewards.cpp decides which rewards the car drives past.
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
    // The room where the round was played.
    const GameContentRoom* Room = nullptr;
    // Never null, but an empty message until the first round has ended.
    std::shared_ptr<const pellavo::GameSummaryResponse> Response;
    // False if this is the summary of an earlier round, for example one that arrived through the inbox.
    bool IsOfThisRound = false;
    // The player's level before this round's experience is added.
    int LevelBefore = 0;
};

class EndGameSummaryFeature final : public BaseFeature {
public:
    // Raised when the ride for a round starts: the round has just ended, or the summary of an earlier round has
    // arrived. Data() describes the round.
    stage::Event<> OnRideBegins;
    // Raised at the finish line, to stop the player's car.
    stage::Event<> OnStopCar;
    // Raised after the player has seen the ride, or has left it. Their level and experience are up to date by then.
    stage::Event<> OnRideFinished;
    // Raised after the ride and its popups, and whenever another screen than the ride has opened. Letters that arrived
    // during the ride then open.
    stage::Event<> OnBulletinMessageReceived;

    EndGameSummaryFeature();

    // The result of the last round. It stays until the next round has ended.
    const EndGameData& Data() const { return _data; }
    // Prizes of all levels that the player reaches with this round.
    pellavo::Items PrizesOfLevels() const;
    // The round's prizes. Null after the player has left the ride.
    const std::shared_ptr<PendingReward>& Reward() const { return _reward; }

    // Requests the result of the player's round, then starts the ride.
    void GetGameSummary();
    // Handles the summary of an earlier round, which has arrived through the inbox.
    void OnReceiveGameSummary(const pellavo::GameSummaryResponse& summary, int roomId);

    void StopCar() { OnStopCar.Raise(); }
    void FinishRide();
    // Takes the player to the lobby as soon as the ride is over, unless they have bought cards for the next round by
    // then.
    void GoToLobbyAfterRide();
    // Opens letters that arrived during the ride. Returns false if there were none.
    bool TryInvokeBulletins();

private:
    void Initialize() override;
    void OnDispose() override;
    void OnGetGameSummary(const ApiResponse<pellavo::GameSummaryResponse>& answer);
    // If the summary of an earlier round has arrived late, starts the ride for it. Does nothing during another ride, on
    // the treasure island, or while the player has cards for a round.
    void ShowMailed();
    void SetGameSummary(EndGameData data, std::shared_ptr<PendingReward> reward);
    // Finishes the ride and deposits the prizes. Calling it again does nothing.
    void Settle();
    void TryGoToLobby();

    EndGameData _data;
    std::shared_ptr<PendingReward> _reward;
    bool _isRideUnfinished = false;
    bool _mustGoToLobby = false;
    std::deque<std::pair<EndGameData, std::shared_ptr<PendingReward>>> _mailed;
    stage::Subscription _ride;
    std::shared_ptr<LoadingScreenController> _loadingScreen;
};

}  // namespace Engine
