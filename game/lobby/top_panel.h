// The bar along the top of the screen. It shows the player's profile and what they own, and has shortcuts to other
// screens.
#pragma once

#include "framework/engine.h"
#include "framework/ui/view_controller.h"

namespace Engine {

class TopPanelView;
enum class BingoActions;

class TopPanelController : public BaseViewController<TopPanelView> {
public:
    // Both functions apply to all buttons for this action.
    void SetActionButtonActive(BingoActions action, bool isActive);
    void SetActionButton(BingoActions action, bool isInteractable);

private:
    std::string DefaultAssetName() const override { return "TopPanel"; }
    void OnViewLoaded() override;
};

// The bar in a room. It leaves the screen when a round begins.
class TopPanelRoomController final : public TopPanelController {
    std::string DefaultAssetName() const override { return "TopPanelRoom"; }
};

class TopPanelTreasureIslandController final : public TopPanelController {
    std::string DefaultAssetName() const override { return "TopPanelTreasureIsland"; }
};

}  // namespace Engine
