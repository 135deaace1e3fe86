// A game in which each pick climbs a rung and may bring wind. The player stops when he dares no more; too much wind
// takes him back to where his rope holds him. The server draws each pick.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "game/minigames/base_minigame_controller.h"

namespace pellavo {
class PlayerRiskMinigame;
class RiskMinigame;
}  // namespace pellavo

namespace Engine {

// What was behind a porthole, and where it has led.
struct RiskPick {
    MinigameItemData Item;
    // From 1.
    int Tier = 0;
    int Threat = 0;
    // The rope holds him here from now on.
    bool IsSafety = false;
    // More wind than before, and still he stands.
    bool IsDanger = false;
    bool IsBlownOff = false, IsOnTop = false;
    // For the first time in this room.
    bool IsFirstTier = false, IsFirstSafety = false;
};

class MinigameRiskController final : public BaseMinigameController {
public:
    // Its rungs and winds.
    const pellavo::RiskMinigame& Rules() const { return *_rules; }
    // Nothing when the server refused: then the run is over.
    void ClickItem(int clickIndex, std::function<void(const std::optional<RiskPick>& pick)> onComplete);

private:
    std::shared_ptr<PopupControllerBase> CreateGame(const Answer& answer) override;
    bool HasOpenSession() const override { return !_sessionId.empty(); }
    void ClaimSession(RewardCallback onClaimed) override;
    std::string RewardPopupName() const override;
    bool WantsTutorial() const override { return !IsTutorialComplete("claim"); }

    std::optional<RiskPick> Read(const pellavo::PlayerRiskMinigame& climb);
    bool TakeFirst(const std::string& step) const;

    const pellavo::RiskMinigame* _rules = nullptr;
    std::string _sessionId;
    // Picks that he has seen.
    int _picks = 0;
    // Where the last one has left him.
    enum class Place { OnTheMast, OnTop, BlownOff } _place = Place::OnTheMast;
};

}  // namespace Engine
