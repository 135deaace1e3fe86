// The popup of the minigame in which the player climbs a mast. It shows portholes to pick from, the mast with its
// rungs, and signs for the wind.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/minigames/minigame_item_type.h"

namespace Engine {

class MinigameRiskController;
class MinigameRiskPopupView;
struct RiskPick;

struct RiskGame {
    std::shared_ptr<MinigameRiskController> Minigame;
};

class MinigameRiskPopupController final : public BasePopupController<MinigameRiskPopupView, const RiskGame> {
    void OnViewLoaded() override;
    void OnChildrenDisposed() override { CloseQuestion(); }

    void Pick(std::size_t cell);
    // Moves the climber and shows the wind after a pick. Called when the player can see the item that they have found.
    void Count(const RiskPick& pick);
    void ShowThreat(int threat);
    // Enables or disables the portholes that are still closed, and the button with which the player climbs down.
    void EnableControls(bool isAllowed);
    void AskToBail();
    void CloseQuestion();
    // Ends the game, and closes the popup after `delay` seconds.
    void End(float delay);

    std::vector<bool> _picked;
    std::map<MinigameItemType, std::int64_t> _sums;
    int _clickIndex = 0;
    int _ropeTier = 0;
    int _question = 0;
    bool _isOver = false;
};

}  // namespace Engine
