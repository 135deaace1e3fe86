// The game of a room, from the tokens that it costs to the reward that it brings. Each kind derives from this one and
// brings its popup; what belongs to every run stands here.
//
// A run ends when its popup has closed, for whatever reason. What it has won by then is the player's.
//
// A new kind makes its popup in CreateGame, and is a line in SquareMinigameFeature. Its template begins with
// "minigames/Stage"; what that shows is wired, see item_blocks.h.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>

#include "framework/engine.h"
#include "framework/ui/controller.h"
#include "game/inventory/pending_reward.h"
#include "game/minigames/minigame_config.h"
#include "game/minigames/minigame_data.h"

namespace Foundation {
class LoadingScreenController;
class PopupControllerBase;
struct PopupOptions;
}  // namespace Foundation
namespace pellavo {
class SquareMinigameRewardClaimResponse;
}

namespace Engine {

class MinigameMegaTokenDataController;

struct MinigameProgress {
    std::int64_t Amount = 0;
    std::int64_t Total = 0;

    bool IsCompleted() const { return Amount >= Total; }
    float Part() const { return Total < 1 ? 0 : static_cast<float>(Amount) / static_cast<float>(Total); }
};

class BaseMinigameController : public BaseController<> {
public:
    enum class State { PendingToStartMinigame, RequestedToStartMinigame, InMinigame, InMinigameEnd, InRewardView };
    using Answer = pellavo::SquareMinigameRewardClaimResponse;

    void ParseStaticData(const pellavo::SquareMinigame& row, int roomId);

    int RoomId() const { return _roomId; }
    const MinigameBaseData& BaseData() const { return *_baseData; }
    const std::string& ProgressTokenId() const { return _baseData->ProgressTokenId; }
    // Nothing where it has no mega reward.
    const std::shared_ptr<MinigameMegaTokenDataController>& MegaTokenDataController() const { return _megaTokens; }
    // Nothing until it was loaded.
    const std::shared_ptr<const Engine::MinigameConfig>& MinigameConfig() const { return _config; }

    // With the tokens of the round that runs.
    MinigameProgress GetProgress() const;
    bool IsCompleteProgress() const { return GetProgress().IsCompleted(); }
    // Nobody leaves the room meanwhile.
    bool IsMinigameWorking() const { return _state != State::PendingToStartMinigame; }
    bool CanStart() const { return !IsMinigameWorking(); }

    void TryLoadConfig(ResultCallback onComplete = {});
    // When the room is entered: where it needs one, and once in each start of the game. Always succeeds.
    void TryShowTutorial(const ResultCallback& onComplete);
    // Not while it starts or ends.
    void TryOpenInfoPopup();
    bool IsInfoPopupOpen() const { return _infoPopup != 0; }
    // It opens or closes.
    stage::Event<> OnInfoPopup;

    // Pays for it. Calls back when the server has begun the game, or has refused.
    void StartMinigame(ResultCallback onComplete = {});
    // Whoever wants to play or to leave before it has come reads when it does.
    void TellThatItStarts();
    // Play is over, though its popup may still show how it ended.
    void OnMinigameEnd();

    // Something was found in a cell: bonus and mega tokens are counted at once.
    void Count(const MinigameItemData& item);
    // What was won by kind, for the popup that shows the reward.
    virtual std::map<MinigameItemType, std::int64_t> GetCollectedItems() const { return {}; }

protected:
    void OnInitialize(ResultCallback operationComplete) override;
    void OnDispose() override;

    // The popup in which it is played. Without one there is nothing to play, and the reward follows.
    virtual std::shared_ptr<PopupControllerBase> CreateGame(const Answer&) { return nullptr; }
    // Where the server waits for the end: tells it, and hands on what that brings, or nothing when it was refused.
    // Runs to its end also when the room has been left.
    virtual bool HasOpenSession() const { return false; }
    virtual void ClaimSession(RewardCallback) {}
    // How the reward is shown.
    virtual std::string RewardPopupName() const;
    // Remembered on this device, for each of its players and each room.
    bool IsTutorialComplete(const std::string& step) const;
    void SetTutorialComplete(const std::string& step) const;
    virtual bool WantsTutorial() const { return true; }
    // Then its tutorial comes right before the game, which waits until he has read it.
    virtual bool HasClock() const { return false; }

private:
    void ShowTutorial(PopupOptions options);
    void SendStart(ResultCallback onComplete);
    void Begin(const Answer& answer, std::shared_ptr<PendingReward> reward);
    void WithdrawProgressTokens();
    void TryCloseInfoPopup();
    void TryShowReward();
    void EndRun();
    std::string TutorialKey(const std::string& step) const;

    int _roomId = 0;
    std::shared_ptr<const MinigameBaseData> _baseData = std::make_shared<const MinigameBaseData>();
    std::shared_ptr<const Engine::MinigameConfig> _config;
    std::shared_ptr<MinigameMegaTokenDataController> _megaTokens;

    State _state = State::PendingToStartMinigame;
    // Of the run, until the player has claimed it.
    std::shared_ptr<PendingReward> _reward;
    std::shared_ptr<PopupControllerBase> _game;
    // From the end of its popup until the server's answer.
    std::shared_ptr<LoadingScreenController> _pause;
    stage::Subscription _gameClosed, _infoClosed, _rewardClosed;
    // The server has said what the run brings.
    bool _isSettled = false;
    std::int64_t _bonusTokens = 0;
    int _infoPopup = 0;
    // Seconds. One note does for whoever taps on.
    double _quietUntil = 0;
};

}  // namespace Engine
