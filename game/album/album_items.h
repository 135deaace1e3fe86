// What the album counts among the things that a player owns.
#pragma once

#include "game/album/wildcard_assets.h"
#include "game/inventory/item_feature.h"
#include "game/inventory/shared_asset.h"

namespace Engine {

// Each stands for collectibles of the album that the player chooses. What is granted as an amount has no id.
class WildcardFeature final : public BaseItemMapFeature {
public:
    WildcardFeature() : BaseItemMapFeature(ItemType::Wildcard) {}

    // Before anybody asks how a wildcard looks.
    void LoadConfigurations(ResultCallback onComplete);
    // Nothing, and a line in the log, for one that the catalogue or the album does not know.
    const WildcardAssetConfig* FindWildCardConfig(const pellavo::Item& item) const;

    void LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) override;

private:
    std::vector<pellavo::Item> GetItems(const pellavo::Items& items) const override;

    SharedAsset<WildcardAssetListConfig> _assets{"WildcardAssetListConfig"};
};

// What the global collection keeps. Nothing can be paid with it.
template <class TItem>
class GlobalCollectionItemFeature : public BaseItemFeature<TItem> {
public:
    using BaseItemFeature<TItem>::BaseItemFeature;

    std::int64_t GetAmount() const override { return 0; }

protected:
    using BaseItemFeature<TItem>::CanWithdraw;
    bool CanWithdraw(const TItem&) const override { return false; }
};

// The collection hears of those that it wins from the server. Here they are only taken away.
class GlobalCollectibleFeature final : public GlobalCollectionItemFeature<pellavo::Item> {
public:
    GlobalCollectibleFeature() : GlobalCollectionItemFeature(ItemType::GlobalCollectible) {}

    using BaseItemFeature::Deposit;
    void Deposit(const pellavo::Item& item) override;
    // Rows show how rare the card is. There is none for a card that no album has.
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

// The global collection keeps them, and nothing can be paid with them.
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
