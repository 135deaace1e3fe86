// The player's chests. They are counted by their id in the catalogue, but screens group them by their look: chests with
// different ids can look the same.
#pragma once

#include "framework/engine.h"
#include "game/chests/chest_album.h"
#include "game/chests/chest_assets.h"
#include "game/chests/random_packages.h"

namespace Engine {

class PendingReward;

struct GameContentChest;

// What the chests popup does when it opens.
enum class ChestPopupDisplayMode {
    Inventory,               // shows the player's chests, and opens the chosen one
    ChestUnlock,             // opens the chest with the given id
    ChestUnlockCustomAsset,  // opens a chest with a given look, whose contents have been granted already
    MysteryUnlock,           // opens a mystery chest, whose contents have been granted already
};

struct UnlockedChest {
    std::string Hri;
    std::shared_ptr<PendingReward> Loot;
};

class ChestConfig final : public ItemConfig {
public:
    // The ids of chests that are available all year round begin with this.
    std::string RegularChestPrefix;

    STAGE_DESCRIBE(ChestConfig, (ItemConfig), RegularChestPrefix)
};

class ChestFeature final : public BaseItemMapFeature {
public:
    // The look of mystery chests.
    static constexpr const char* MysteryAsset = "mysteryChest";

    ChestFeature() : BaseItemMapFeature(ItemType::Chest) {}

    ChestAlbum Album;
    // Raised when the time of the next mystery chest may have changed.
    stage::Event<> OnTimedClaimUpdated;

    // Returns the looks of the player's chests, each look once, in the order of the inventory.
    std::vector<std::string> GetChestsAssetGrouping() const;
    std::int64_t GetChestsCountByAsset(const std::string& asset) const;
    // The id of the chest to open next. Empty if the player has none with this look.
    std::string GetNextChestHriForAsset(const std::string& asset) const;

    void LoadConfigurations(ResultCallback onComplete);
    // Returns the look with this name, or the first look if there is none. Null until the looks have been loaded.
    const ChestAssetData* FindLook(const std::string& asset) const;

    // Opens one of the player's chests. The player gets its contents even if the caller doesn't wait for the answer.
    void UnlockChest(const std::string& chestHri, ResultCallbackOf<UnlockedChest> onComplete);

    bool IsChestsInventoryPopupOpen() const { return _openChestsPopups > 0; }
    void TrackChestsPopupOpen() { ++_openChestsPopups; }
    void UntrackChestsPopupOpen() { _openChestsPopups = std::max(_openChestsPopups - 1, 0); }

    // Opens the popup with the player's chests. Fails outside the lobby.
    void ShowMyChests(ResultCallback onComplete = {});
    void ShowPopup(ChestPopupDisplayMode displayMode, const std::string& unlockChestHri = {},
        std::shared_ptr<PendingReward> loot = {}, ResultCallback onPopupLoaded = {});
    // Shows a reward as the contents of a chest, for features that have a chest of their own. The reward has been
    // granted already.
    void ShowPopup(
        const std::string& chestAssetName, std::shared_ptr<PendingReward> loot, std::function<void()> onComplete);

    // Deposits the chests, which raises an event for each. Skips those that aren't in the catalogue, because they
    // couldn't be opened.
    void SetData(const pellavo::Items& items) override;
    void LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) override;
    void LoadChestIcon(const GameContentChest& chest, SpriteCallback onLoaded);
    // A single chest has no number beside it.
    std::string TextFormat(const ItemLayoutConfig& layout, std::int64_t amount) const override;

private:
    void Initialize() override;
    // Calls visit(chest, amount) for each chest that the player has and that is in the catalogue.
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
