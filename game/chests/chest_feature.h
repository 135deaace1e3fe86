// Chests, closed and open. They are counted by the id that the catalogue gives them, and shown by how they look.
#pragma once

#include "framework/engine.h"
#include "game/chests/chest_assets.h"
#include "game/chests/random_packages.h"

namespace Engine {

class PendingReward;

struct GameContentChest;

// What the popup with chests is opened for.
enum class ChestPopupDisplayMode {
    Inventory,               // the player's chests, to choose one from
    ChestUnlock,             // to open this one
    ChestUnlockCustomAsset,  // what is in it is known already, and how it looks too
    MysteryUnlock,           // the same, in a mystery chest
};

struct UnlockedChest {
    std::string Hri;
    std::shared_ptr<PendingReward> Loot;
};

class ChestConfig final : public ItemConfig {
public:
    // The ids of those that there are all year round begin with it.
    std::string RegularChestPrefix;

    STAGE_DESCRIBE(ChestConfig, (ItemConfig), RegularChestPrefix)
};

class ChestFeature final : public BaseItemMapFeature {
public:
    // As mystery chests look.
    static constexpr const char* MysteryAsset = "mysteryChest";

    ChestFeature() : BaseItemMapFeature(ItemType::Chest) {}

    // One for each look that the player has. What he wins comes last.
    std::vector<std::string> GetChestsAssetGrouping() const;
    std::int64_t GetChestsCountByAsset(const std::string& asset) const;
    // The one to open next. Empty when there is none.
    std::string GetNextChestHriForAsset(const std::string& asset) const;

    void LoadConfigurations(ResultCallback onComplete);
    // Nothing before they have been loaded.
    const ChestAssetData* FindLook(const std::string& asset) const;

    // Takes one of them. Its loot is the player's, whether or not anybody waits for the answer.
    void UnlockChest(const std::string& chestHri, ResultCallbackOf<UnlockedChest> onComplete);

    bool IsChestsInventoryPopupOpen() const { return _openChestsPopups > 0; }
    void TrackChestsPopupOpen() { ++_openChestsPopups; }
    void UntrackChestsPopupOpen() { _openChestsPopups = std::max(_openChestsPopups - 1, 0); }

    // Only in the lobby.
    void ShowMyChests(ResultCallback onComplete = {});
    void ShowPopup(ChestPopupDisplayMode displayMode, const std::string& unlockChestHri = {},
        std::shared_ptr<PendingReward> loot = {}, ResultCallback onPopupLoaded = {});
    // For what comes like a chest: with a look of its own, and its loot already granted.
    void ShowPopup(
        const std::string& chestAssetName, std::shared_ptr<PendingReward> loot, std::function<void()> onComplete);

    // Without those that the catalogue doesn't know: nobody could open them.
    void SetData(const pellavo::Items& items) override;
    void LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) override;
    void LoadChestIcon(const GameContentChest& chest, SpriteCallback onLoaded);
    // A single chest has no number beside it.
    std::string TextFormat(const ItemLayoutConfig& layout, std::int64_t amount) const override;

private:
    void Initialize() override;
    // Calls visit(chest, amount) for those that the player has and the catalogue knows.
    template <class TVisitor>
    void VisitHeld(const TVisitor& visit) const;

    SharedAsset<ChestAssetConfig> _config{"ChestAssetsConfig"};
    int _openChestsPopups = 0;
};

class UnlockedChestFeature final : public UnlockedPackageFeature {
public:
    UnlockedChestFeature() : UnlockedPackageFeature(ItemType::UnlockedChest) {}
};

}  // namespace Engine
