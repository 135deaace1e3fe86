// What a run has won, or what enough mega tokens have brought: the player claims it, and it flies to its counters.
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
    // Each game's configuration names popups for whoever has won, lost, or stopped, and for its mega tiers.
    std::string AssetName;
    std::shared_ptr<PendingReward> Reward;
    // By kind, for the words that the popup finds for it.
    std::map<MinigameItemType, std::int64_t> CollectedItems;
    // Of a mega reward, from 1.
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
