// The kinds of items that belong to the album.
#pragma once

#include "game/album/wildcard_assets.h"
#include "game/inventory/item_feature.h"
#include "game/inventory/shared_asset.h"

namespace Engine {

// Wildcards. The player can exchange a wildcard for one of several album cards. Wildcards that are granted as a
// currency have no id, so they all have the same icon.
class WildcardFeature final : public BaseItemMapFeature {
public:
    WildcardFeature() : BaseItemMapFeature(ItemType::Wildcard) {}

    // FindWildCardConfig finds nothing until this has called back.
    void LoadConfigurations(ResultCallback onComplete);
    // Null, with an error in the log, if the catalogue or the configuration doesn't have the wildcard.
    const WildcardAssetConfig* FindWildCardConfig(const pellavo::Item& item) const;

    void LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) override;

private:
    std::vector<pellavo::Item> GetItems(const pellavo::Items& items) const override;

    SharedAsset<WildcardAssetListConfig> _assets{"WildcardAssetListConfig"};
};

// Items that are stored in GlobalCollectionFeature. The player can't pay with them.
template <class TItem>
class GlobalCollectionItemFeature : public BaseItemFeature<TItem> {
public:
    using BaseItemFeature<TItem>::BaseItemFeature;

    std::int64_t GetAmount() const override { return 0; }

protected:
    using BaseItemFeature<TItem>::CanWithdraw;
    bool CanWithdraw(const TItem&) const override { return false; }
};

// Album cards. Deposit can only take them away from the player, and ignores positive amounts: new cards are granted as
// UnlockedGlobalCollectible.
class GlobalCollectibleFeature final : public GlobalCollectionItemFeature<pellavo::Item> {
public:
    GlobalCollectibleFeature() : GlobalCollectionItemFeature(ItemType::GlobalCollectible) {}

    using BaseItemFeature::Deposit;
    void Deposit(const pellavo::Item& item) override;
    // Loads an icon for the card's rarity. Fails if no album has the card.
    void LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) override;
};

class UnlockedGlobalCollectibleFeature final : public GlobalCollectionItemFeature<pellavo::Package> {
public:
    UnlockedGlobalCollectibleFeature() : GlobalCollectionItemFeature(ItemType::UnlockedGlobalCollectible) {}

    using BaseItemFeature::Deposit;
    void Deposit(const pellavo::Package& package) override;

private:
    bool ShowsRows() const override { return false; }
};

class ActivatedWildcardFeature final : public GlobalCollectionItemFeature<pellavo::ItemActivatedWildcard> {
public:
    ActivatedWildcardFeature() : GlobalCollectionItemFeature(ItemType::ActivatedWildcard) {}

    using BaseItemFeature::Deposit;
    void Deposit(const pellavo::Items& items) override;

private:
    bool ShowsRows() const override { return false; }
};

// The seals that the player collects for the grand prize. They are stored in GlobalCollectionFeature. The player can't
// pay with them.
class GlobalCollectionMegaRewardItemFeature final : public BaseItemFeature<pellavo::ItemCurrency> {
public:
    GlobalCollectionMegaRewardItemFeature() : BaseItemFeature(ItemType::GlobalCollectionMegaReward) {}

    std::int64_t GetAmount() const override;
    using BaseItemFeature::Deposit;
    void Deposit(const pellavo::ItemCurrency& item) override;

private:
    using BaseItemFeature::CanWithdraw;
    bool CanWithdraw(const pellavo::ItemCurrency&) const override { return false; }
};

}  // namespace Engine
