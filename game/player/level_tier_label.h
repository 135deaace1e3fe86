// A text with the number of the player's tier, for use inside other views.
#pragma once

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "stage/screen/text.h"

namespace Engine {

class LevelTier final : public SubView<> {
public:
    void SetLevelTier(const std::string& tier) { levelTier->SetText(tier); }

private:
    stage::Ref<stage::Text> levelTier;
    STAGE_DESCRIBE(LevelTier, (SubView<>), levelTier)
};

class LevelTierController final : public BaseViewController<LevelTier> {
    void OnViewLoaded() override;
};

}  // namespace Engine
