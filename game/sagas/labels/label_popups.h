// The popup that explains luggage labels, and the one that claims prizes for them.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/minigames/minigame_config.h"
#include "game/sagas/saga_square_mini_game_feature.h"

namespace Engine {

class SagaMinigameClaimPopup;
class SagaMinigameProgressPopupView;

// The images of luggage labels, which are minigame tokens, and the templates of the popups about them.
class SagaSquareMiniGameConfig final : public MinigameConfig {
public:
    const std::string& ClaimPopupView() const { return _claimPopupView; }
    const std::string& SagaProgressPopup() const { return _sagaProgressPopup; }

private:
    std::string _claimPopupView, _sagaProgressPopup;
    STAGE_DESCRIBE(SagaSquareMiniGameConfig, (MinigameConfig), _claimPopupView, _sagaProgressPopup)
};

class SagaMinigameProgressPopupController final
    : public BasePopupController<SagaMinigameProgressPopupView, const SagaSquareMiniGameData> {
    void OnViewLoaded() override;
};

class SagaMinigameClaimPopupController final
    : public BasePopupController<SagaMinigameClaimPopup, const SagaSquareMiniGameData> {
    void OnViewLoaded() override;
    void OnBackPressedInternal() override;
    void OnPressedBeside() override { OnBackPressedInternal(); }
    void ShowUnclaimed();
    // Claims the rewards of all tiers that the player has reached, one after the other. Stops if the server refuses a
    // claim.
    void ClaimNext();
    void Collect();

    std::vector<std::shared_ptr<PendingReward>> _rewards;
};

}  // namespace Engine
