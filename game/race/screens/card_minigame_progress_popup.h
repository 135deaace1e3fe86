// Shows the lantern cup without a leaderboard: lanterns fill the bar to the next prize.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/race/card_minigame_model.h"

namespace Engine {

class CardMinigameProgressPopupView;

class CardMinigameProgressPopupController final
    : public BasePopupController<CardMinigameProgressPopupView, CardMinigameModel> {
public:
    std::string ConfigAssetName() const override { return Data()->Config->AssetName + "_ProgressPopup"; }
    std::string DefaultAssetName() const override { return "LanternCup_ProgressPopup"; }

private:
    void OnPreLoadAssets(ResultCallback onComplete) override;
    void OnViewLoaded() override;
    void UpdateTokensCount();
    void OnClaimClick();
};

}  // namespace Engine
