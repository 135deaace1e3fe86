// The cup: who has lit the most lanterns, and what that earns. The player's own burn as soon as he looks.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/race/card_minigame_model.h"

namespace Engine {

class CardMinigameLbProgressPopupView;

class CardMinigameLbProgressPopupController final
    : public BasePopupController<CardMinigameLbProgressPopupView, CardMinigameModel> {
public:
    std::string ConfigAssetName() const override { return Data()->Config->AssetName + "_LbProgressPopup"; }
    std::string DefaultAssetName() const override { return "LanternCup_LbProgressPopup"; }

private:
    void OnPreLoadAssets(ResultCallback onComplete) override;
    void OnViewLoaded() override;
    void ShowPlayers();
    void ShowPrizes();
    void Claim();
};

}  // namespace Engine
