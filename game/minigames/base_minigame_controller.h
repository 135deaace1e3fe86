// Runs the minigame of a room, from the payment in tokens to the reward. Each kind of minigame derives from this class
// and adds its popup.
//
// If the popup closes before the game is over, the player still gets what they have won.
//
// A new kind creates its popup in CreateGame, and is added to the list in square_minigame_feature.cpp. The popup's
// template begins with "minigames/Stage", and wires up the blocks in item_blocks.h.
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
    // Null if the minigame has no mega reward.
    const std::shared_ptr<MinigameMegaTokenDataController>& MegaTokenDataController() const { return _megaTokens; }
    // Null until it has been loaded.
    const std::shared_ptr<const Engine::MinigameConfig>& MinigameConfig() const { return _config; }

    // Returns how many tokens the player has for this minigame, including those of the current round, and how many it
    // needs.
    MinigameProgress GetProgress() const;
    bool IsCompleteProgress() const { return GetProgress().IsCompleted(); }
    // Whether a run is under way. The player can't leave the room until it has ended.
    bool IsMinigameWorking() const { return _state != State::PendingToStartMinigame; }
    bool CanStart() const { return !IsMinigameWorking(); }

    void TryLoadConfig(ResultCallback onComplete = {});
    // Shows the tutorial when the player enters the room, unless the game has none or is played against the clock. Does
    // this once for each room until the client restarts. Always succeeds.
    void TryShowTutorial(const ResultCallback& onComplete);
    // Opens the popup with the rules, unless the game is starting or ending.
    void TryOpenInfoPopup();
    bool IsInfoPopupOpen() const { return _infoPopup != 0; }
    // Raised when the popup with the rules opens or closes.
    stage::Event<> OnInfoPopup;

    // Pays for the game. Calls back when the server has started it, or with an error.
    void StartMinigame(ResultCallback onComplete = {});
    // Tells the player when the game will start. Call this if they try to play or to leave before it has started.
    void ShowStartNote();
    // Call this when play is over, even if the popup still shows how the game has ended.
    void OnMinigameEnd();

    // Counts the bonus tokens and mega tokens that the player finds during the game. Ignores all other items.
    void Count(const MinigameItemData& item);
    // What was won, by kind. The texts in the reward's popup depend on it.
    virtual std::map<MinigameItemType, std::int64_t> GetCollectedItems() const { return {}; }

protected:
    void OnInitialize(ResultCallback operationComplete) override;
    void OnDispose() override;

    // Creates the popup in which the game is played. If it returns null, the reward follows immediately.
    virtual std::shared_ptr<PopupControllerBase> CreateGame(const Answer&) { return nullptr; }
    // Override these two functions if the server keeps a session open until the game has ended. ClaimSession ends it,
    // and calls back with the reward, or with null if the claim fails. It must also work when the player has left the
    // room.
    virtual bool HasOpenSession() const { return false; }
    virtual void ClaimSession(RewardCallback) {}
    // The template of the popup that shows the reward.
    virtual std::string RewardPopupName() const;
    // Whether the player has completed this step of the tutorial. Stored on this device, separately for each player and
    // room.
    bool IsTutorialComplete(const std::string& step) const;
    void SetTutorialComplete(const std::string& step) const;
    virtual bool WantsTutorial() const { return true; }
    // Whether the game is played against the clock. If so, the tutorial is shown right before the game, which waits
    // until the player has read it.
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
    // The reward of this run, until the player has claimed it.
    std::shared_ptr<PendingReward> _reward;
    std::shared_ptr<PopupControllerBase> _game;
    // Covers the room after the game's popup has closed, until the server has answered.
    std::shared_ptr<LoadingScreenController> _pause;
    stage::Subscription _gameClosed, _infoClosed, _rewardClosed;
    // Whether the server has said what the player wins in this run.
    bool _isSettled = false;
    std::int64_t _bonusTokens = 0;
    int _infoPopup = 0;
    // The time, in seconds, until which further taps don't show another note.
    double _quietUntil = 0;
};

}  // namespace Engine
