// The popup in which players claim what they have won in a minigame, or a mega reward.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/minigames/minigame_item_type.h"

namespace Engine {

class MinigameRewardPopupView;
class PendingReward;

struct MinigameRewardData {
    // The popup's template. A minigame's configuration names different ones for winning, losing, stopping, and for mega
    // rewards.
    std::string AssetName;
    std::shared_ptr<PendingReward> Reward;
    // What was won, by kind. Some texts of the popup depend on it. Empty for mega rewards, and for minigames that don't
    // report it.
    std::map<MinigameItemType, std::int64_t> CollectedItems;
    // The tier of a mega reward, from 1. 0 for any other reward.
    std::int64_t Tier = 0;
};

class MinigameRewardPopupController final
    : public BasePopupController<MinigameRewardPopupView, const MinigameRewardData> {
public:
    std::string DefaultAssetName() const override;

private:
    void OnViewLoaded() override;
    void ShowPrizes();
};

}  // namespace Engine
