// The popup with the player's friends, blocked players, and private chats.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace Engine {

class FriendsPopupView;
enum class QuibbStep;

class FriendsPopupController final : public BasePopupController<FriendsPopupView> {
public:
    std::string DefaultAssetName() const override { return "FriendsPopup"; }

private:
    void OnViewLoaded() override;
    void ShowOnline();
    void ShowSwitches();
    void ShowGuide(QuibbStep step);
};

}  // namespace Engine
