// The bar along the top: who the player is, what he owns, and shortcuts to everything else.
#pragma once

#include "framework/engine.h"
#include "framework/ui/view_controller.h"

namespace Engine {

class TopPanelView;
enum class BingoActions;

class TopPanelController : public BaseViewController<TopPanelView> {
public:
    // Of all buttons for this action.
    void SetActionButtonActive(BingoActions action, bool isActive);
    void SetActionButton(BingoActions action, bool isInteractable);

private:
    std::string DefaultAssetName() const override { return "TopPanel"; }
    void OnViewLoaded() override;
};

// Leaves the screen when a round begins.
class TopPanelRoomController final : public TopPanelController {
    std::string DefaultAssetName() const override { return "TopPanelRoom"; }
};

class TopPanelTreasureIslandController final : public TopPanelController {
    std::string DefaultAssetName() const override { return "TopPanelTreasureIsland"; }
};

}  // namespace Engine
