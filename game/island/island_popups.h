// The popups of the treasure island.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/inventory/pending_reward.h"

namespace pellavo {
class TreasureIsland;
}

namespace Engine {

class ChestRewardsController;
class PurchaseResult;
class TreasureIslandEndFeaturePopupView;
class TreasureIslandMegaRewardView;
class TreasureIslandSaleView;
class TreasureIslandTutorialPopupView;
struct SettledIsland;

// Explains how the treasure island works.
class TreasureIslandTutorialPopupController final : public BasePopupController<TreasureIslandTutorialPopupView> {
    void OnViewLoaded() override {}
};

// Shown when the island's time is up: the player opens the bonus chest, and the keys that are left become credits.
class TreasureIslandEndFeaturePopupController final : public BasePopupController<TreasureIslandEndFeaturePopupView> {
public:
    void Init(const std::string& assetName, std::shared_ptr<const pellavo::TreasureIsland> island);

    // Whether the player has claimed the chest. The server may not have answered yet, or may have refused.
    bool IsClaimed() const { return _isClaimed; }

private:
    void OnViewLoaded() override;
    void ShowOffer();
    void Claim(const RewardCallback& onAnswer);
    // Claims the bonus chest after the player has bought the boost for it. One parcel shows the contents of the chest
    // and of the purchase.
    void ClaimBoosted(PurchaseResult& purchase);
    // Turns the keys that are left into credits.
    void ConvertKeys();
    void CountKeys();

    std::shared_ptr<const pellavo::TreasureIsland> _island;
    std::shared_ptr<SettledIsland> _settled;
    bool _isClaimed = false;
};

// Sells keys to a player who presses a chest and has none.
class TreasureIslandSaleController final : public BasePopupController<TreasureIslandSaleView> {
public:
    void Init(const std::string& assetName, std::shared_ptr<const pellavo::TreasureIsland> island);

private:
    void OnViewLoaded() override;

    std::shared_ptr<const pellavo::TreasureIsland> _island;
};

// Shows the chest that the player gets for completing the island. It opens by itself.
class TreasureIslandMegaRewardController final : public BasePopupController<TreasureIslandMegaRewardView> {
public:
    TreasureIslandMegaRewardController() { SetDefaultAssetName("VizuzIdarivMegaRewardPopup"); }
    // `reward` contains the chest.
    void Init(const std::string& assetName, std::shared_ptr<PendingReward> reward);

private:
    void OnPreLoadAssets(ResultCallback onComplete) override;
    void OnViewLoaded() override;
    // Shows the closed chest for a moment, and then calls `open`.
    void ShowClosedChest(const std::string& chestHri, std::function<void()> open);
    void Unlock(const std::string& chestHri);
    void Open(const std::shared_ptr<PendingReward>& loot, const pellavo::Items& shown);

    std::shared_ptr<PendingReward> _reward;
    std::shared_ptr<ChestRewardsController> _chestRewards;
    // Holds back popups about new album cards until the chest has been shown.
    std::shared_ptr<void> _hold;
};

}  // namespace Engine
