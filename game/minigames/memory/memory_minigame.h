// A game that the player decides: for each pair that he finds he gets the next of the session's rewards, which come in
// an order that nobody knows. Its configuration says which of the two popups it is played in.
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
    // Also when the server refuses: play begins.
    void RequestStartGameplay(std::function<void()> onComplete);
    bool IsNoMoreRewards() const { return _found == _rewards.size(); }
    // The next reward is his.
    const MinigameItemData& MatchFound();
    // What he has not found, in the order in which it would have come.
    std::vector<MinigameItemData> RewardsLeft() const;

    // The step that runs now, or the clock. It waits while he reads the rules, or the line is broken.
    void Run(TimerPtr timer);

private:
    struct Reward {
        int Id;
        MinigameItemData Item;
    };

    std::shared_ptr<PopupControllerBase> CreateGame(const Answer& answer) override;
    bool HasOpenSession() const override { return !_sessionId.empty(); }
    void ClaimSession(RewardCallback onClaimed) override;
    // Whoever has found something knows how to play.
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
