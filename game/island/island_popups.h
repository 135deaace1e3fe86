// What the island tells, sells and pays.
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

// How it goes.
class TreasureIslandTutorialPopupController final : public BasePopupController<TreasureIslandTutorialPopupView> {
    void OnViewLoaded() override {}
};

// Its time is up: the bonus chest is paid, and the keys that are left become credits.
class TreasureIslandEndFeaturePopupController final : public BasePopupController<TreasureIslandEndFeaturePopupView> {
public:
    void Init(const std::string& assetName, std::shared_ptr<const pellavo::TreasureIsland> island);

    // The server was asked, whatever it has said.
    bool IsClaimed() const { return _isClaimed; }

private:
    void OnViewLoaded() override;
    void ShowOffer();
    void Claim(const RewardCallback& onAnswer);
    // He has bought the boost: one parcel brings that and the chest.
    void ClaimBoosted(PurchaseResult& purchase);
    // What is left of the keys.
    void ConvertKeys();
    void CountKeys();

    std::shared_ptr<const pellavo::TreasureIsland> _island;
    std::shared_ptr<SettledIsland> _settled;
    bool _isClaimed = false;
};

// For whoever presses a chest and has no key.
class TreasureIslandSaleController final : public BasePopupController<TreasureIslandSaleView> {
public:
    void Init(const std::string& assetName, std::shared_ptr<const pellavo::TreasureIsland> island);

private:
    void OnViewLoaded() override;

    std::shared_ptr<const pellavo::TreasureIsland> _island;
};

// The chest for the whole island. It opens by itself.
class TreasureIslandMegaRewardController final : public BasePopupController<TreasureIslandMegaRewardView> {
public:
    TreasureIslandMegaRewardController() { SetDefaultAssetName("VizuzIdarivMegaRewardPopup"); }
    // The reward holds the chest.
    void Init(const std::string& assetName, std::shared_ptr<PendingReward> reward);

private:
    void OnPreLoadAssets(ResultCallback onComplete) override;
    void OnViewLoaded() override;
    // He sees that it is all his, and then it opens.
    void Await(const std::string& chestHri, std::function<void()> open);
    void Unlock(const std::string& chestHri);
    void Open(const std::shared_ptr<PendingReward>& loot, const pellavo::Items& shown);

    std::shared_ptr<PendingReward> _reward;
    std::shared_ptr<ChestRewardsController> _chestRewards;
    // Cards for the album wait until the chest has been seen.
    std::shared_ptr<void> _hold;
};

}  // namespace Engine
