// The road of one tier: its scenery scrolls past the player's car, and what he passes flies to him.
#pragma once

#include <memory>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/race/card_minigame_model.h"

namespace Engine {

class CarAvatarController;
class CardMinigameTierView;
struct CardMinigameClaim;

// Its data is where the car stands when it comes.
class CardMinigameTierController final : public BaseViewController<CardMinigameTierView, const CardMinigameModel> {
public:
    // Tiers that nobody has drawn look like the first one.
    std::string ConfigAssetName() const override;
    std::string DefaultAssetName() const override;

    // What the claim brings stands beside the road from now on.
    void ShowRewards(const CardMinigameClaim& claim);
    // 0 at the start, 1 below the arch.
    void SetProgress(float part);
    void SetDriving(bool isDriving);
    // Seconds for so much of the tier.
    float Duration(float part) const;

private:
    void OnViewLoaded() override;
    void InitializeAutoInTransition() override {}

    std::shared_ptr<CarAvatarController> _car;
};

}  // namespace Engine
