// A memory game. Each pair that the player finds wins the next of the session's rewards, whose order is unknown. The
// configuration says which of the two popups the game is played in.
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
    // The rewards that the player hasn't won, in the order in which they would have followed.
    std::vector<MinigameItemData> RewardsLeft() const;

    // Takes the timer of the current step, or of the whole game. It is paused while the player reads the rules, or
    // while the connection is lost.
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
