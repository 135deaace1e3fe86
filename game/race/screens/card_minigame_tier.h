// The road of one tier. Its scenery scrolls past the player's car, and prizes fly to their counters as the car passes
// them.
#pragma once

#include <memory>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/race/card_minigame_model.h"

namespace Engine {

class CarAvatarController;
class CardMinigameTierView;
struct CardMinigameClaim;

// Data() has the progress at which the car starts.
class CardMinigameTierController final : public BaseViewController<CardMinigameTierView, const CardMinigameModel> {
public:
    // Tiers without a template of their own look like the first one.
    std::string ConfigAssetName() const override;
    std::string DefaultAssetName() const override;

    // Puts the rewards of the claim beside the road.
    void ShowRewards(const CardMinigameClaim& claim);
    // Shows the car at this point of the tier: 0 is the start, and 1 the arch at the end.
    void SetProgress(float part);
    void SetDriving(bool isDriving);
    // Seconds that the car takes for this part of the tier.
    float Duration(float part) const;

private:
    void OnViewLoaded() override;
    void InitializeAutoInTransition() override {}

    std::shared_ptr<CarAvatarController> _car;
};

}  // namespace Engine
