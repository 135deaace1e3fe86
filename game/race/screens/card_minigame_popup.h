// The race: the player's own car on the coast road, past one prize after the other.
#pragma once

#include <memory>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/race/card_minigame_model.h"

namespace Engine {

class CardMinigamePopupView;
class CardMinigameTierController;
struct CardMinigameClaim;

// Its data is what it shows; it drives behind what the feature knows.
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
    // The rules, or the prize of a round: they lie in front of it, and go with it.
    int _inFront = 0;
};

}  // namespace Engine
