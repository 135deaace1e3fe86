// Chests, closed and open. They are counted by the id that the catalogue gives them.
#pragma once

#include "framework/engine.h"
#include "game/chests/random_packages.h"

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

class UnlockedChestFeature final : public UnlockedPackageFeature {
public:
    UnlockedChestFeature() : UnlockedPackageFeature(ItemType::UnlockedChest) {}
};

}  // namespace Engine
