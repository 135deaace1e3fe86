// Invites the player to the weekend saga. Opens in the lobby after the game has started, at most once a day.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace Engine {

class WeekendRacePopupView;

class WeekendRacePopupController final : public BasePopupController<WeekendRacePopupView> {
    std::string DefaultAssetName() const override { return "WeekendRacePopup"; }
    void OnViewLoaded() override;
};

}  // namespace Engine
