// A minigame in which the player climbs a ship's mast. Each pick takes them up one rung, but may strengthen the wind.
// Too much wind blows them down to the rung where their rope is tied, or to the deck if it isn't tied yet. They can
// stop after any pick. The server decides what each pick finds.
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

// The result of a pick: the item behind the porthole that the player has opened, and what has happened on the mast.
struct RiskPick {
    MinigameItemData Item;
    // The number of the rung, from 1.
    int Tier = 0;
    int Threat = 0;
    // Whether the rope is tied to this rung.
    bool IsSafety = false;
    // Whether the wind has grown, but not enough to blow the player off.
    bool IsDanger = false;
    bool IsBlownOff = false, IsOnTop = false;
    // Whether the player has reached the first rung, or tied the rope, for the first time in this room.
    bool IsFirstTier = false, IsFirstSafety = false;
};

class MinigameRiskController final : public BaseMinigameController {
public:
    // The rungs and winds in the catalogue.
    const pellavo::RiskMinigame& Rules() const { return *_rules; }
    // Calls back with nullopt if the server refuses or doesn't answer. The run is over then.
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
    // The number of picks that the server has confirmed.
    int _picks = 0;
    // Where the player is after the last pick.
    enum class Place { OnTheMast, OnTop, BlownOff } _place = Place::OnTheMast;
};

}  // namespace Engine
