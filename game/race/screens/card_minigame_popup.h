// Shows the lantern race: the player's car drives along the coast, past one prize after another.
#pragma once

#include <memory>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/race/card_minigame_model.h"

namespace Engine {

class CardMinigamePopupView;
class CardMinigameTierController;
struct CardMinigameClaim;

// Data() has the progress that the popup shows. While the car drives, CardMinigameFeature already has the new progress.
class CardMinigamePopupController final : public BasePopupController<CardMinigamePopupView, CardMinigameModel> {
public:
    std::string DefaultAssetName() const override { return Data()->Config->AssetName + "_MainPopup"; }

private:
    void OnPreLoadAssets(ResultCallback onComplete) override;
    void OnViewLoaded() override;
    void PopupStateChanged() override;

    void ShowTier();
    void ShowTokens();
    void OnClaimClick();
    void Drive(const std::shared_ptr<CardMinigameClaim>& claim);
    void ShowTierReward(const std::shared_ptr<CardMinigameClaim>& claim);
    void EndDrive(const CardMinigameClaim& claim);

    std::shared_ptr<CardMinigameTierController> _tier;
    // The id of the popup in front of this one, which shows the rules or the prize of a tier. It closes when this popup
    // closes.
    int _inFront = 0;
};

}  // namespace Engine
