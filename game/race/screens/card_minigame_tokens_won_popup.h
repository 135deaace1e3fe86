// Shows how many lanterns the player won in the last round.
#pragma once

#include <cstdint>
#include <string>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace Engine {

class CardMinigameTokensWonPopupView;

struct CardMinigameTokensWon {
    std::string AssetName = "LanternRace";
    std::int64_t Tokens = 0;
};

class CardMinigameTokensWonPopupController final
    : public BasePopupController<CardMinigameTokensWonPopupView, const CardMinigameTokensWon> {
public:
    std::string DefaultAssetName() const override { return Data()->AssetName + "_TokensWonPopup"; }

private:
    void OnViewLoaded() override;
};

}  // namespace Engine
