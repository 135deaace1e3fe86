// Tells the player that they have reached a tier, and which bonuses it has.
#pragma once

#include <optional>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/player/level_tier_feature.h"

namespace Engine {

class LevelTierPopup;

struct LevelTierChange {
    LevelTierModel Reached;
    // The tier below `Reached`. nullopt if `Reached` is the lowest one.
    std::optional<LevelTierModel> Previous;
};

class LevelTierUpPopupController final : public BasePopupController<LevelTierPopup, const LevelTierChange> {
public:
    std::string DefaultAssetName() const override { return "LevelTierUpPopup"; }

private:
    void OnViewLoaded() override;
};

}  // namespace Engine
