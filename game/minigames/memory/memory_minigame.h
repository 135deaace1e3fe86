// A memory game. For each pair, the player wins the next reward of the session, without knowing which one comes next.
// The configuration names one of two popups in which the game is played.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "framework/core/timer_service.h"
#include "game/minigames/base_minigame_controller.h"

namespace Engine {

class MinigameMemoryController final : public BaseMinigameController {
public:
    // Seconds.
    int DurationSeconds() const { return _durationSeconds; }
    // Calls back even if the server refuses, so that play can begin.
    void RequestStartGameplay(std::function<void()> onComplete);
    bool IsNoMoreRewards() const { return _found == _rewards.size(); }
    // Gives the player the next reward.
    const MinigameItemData& MatchFound();
    // The rewards that the player hasn't won yet, the next one first.
    std::vector<MinigameItemData> RewardsLeft() const;

    // Pauses this timer while the player reads the rules, or while the connection is lost. Call this for the timer of
    // each step, or of the whole game.
    void Run(TimerPtr timer);

private:
    struct Reward {
        int Id;
        MinigameItemData Item;
    };

    std::shared_ptr<PopupControllerBase> CreateGame(const Answer& answer) override;
    bool HasOpenSession() const override { return !_sessionId.empty(); }
    void ClaimSession(RewardCallback onClaimed) override;
    // Players who have found a pair before know how to play.
    bool WantsTutorial() const override { return !IsTutorialComplete("match"); }
    bool HasClock() const override { return true; }

    std::string _sessionId;
    std::vector<Reward> _rewards;
    std::size_t _found = 0;
    int _durationSeconds = 0;
    TimerPtr _timer;
    stage::Subscription _rules, _line;
};

}  // namespace Engine
