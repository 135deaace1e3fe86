// Chests, closed and open. They are counted by the id that the catalogue gives them.
#pragma once

#include "framework/engine.h"
#include "game/inventory/item_feature.h"

namespace Engine {

class PendingReward;
struct GameContentChest;

// What the popup with the player's chests is opened for.
enum class ChestPopupDisplayMode { Inventory };

class ChestFeature final : public BaseItemMapFeature {
public:
    ChestFeature() : BaseItemMapFeature(ItemType::Chest) {}

    bool IsChestsInventoryPopupOpen() const { return false; }
    void ShowMyChests(ResultCallback onComplete = {});
    void ShowPopup(ChestPopupDisplayMode displayMode, const std::string& unlockChestHri = {},
                   std::shared_ptr<PendingReward> mysteryChestReward = {}, ResultCallback onPopupLoaded = {});
    void LoadChestIcon(const GameContentChest& chest, SpriteCallback onLoaded);
    // Its content arrives as a package.
    void UnlockChest(const std::string& chestHri, ResultCallbackOf<pellavo::Package> onComplete);
};

// Whoever gets one gets what was in it.
class UnlockedChestFeature final : public BaseItemFeature<pellavo::Package> {
public:
    UnlockedChestFeature() : BaseItemFeature(ItemType::UnlockedChest) {}

    std::int64_t GetAmount() const override { return 0; }
    using BaseItemFeature::Deposit;
    void Deposit(const pellavo::Package& package) override;

private:
    using BaseItemFeature::CanWithdraw;
    bool CanWithdraw(const pellavo::Package&) const override { return false; }
    bool ShowsRows() const override { return false; }
};

}  // namespace Engine
