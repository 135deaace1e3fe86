// What is held in several kinds, each with an id of its own, and what the global collection keeps.
#pragma once

#include "game/album/wildcard_assets.h"
#include "game/inventory/item_feature.h"

namespace Engine {

// By the number of the power-up: "1" to "11".
class PowerUpItemFeature final : public BaseItemMapFeature {
public:
    PowerUpItemFeature() : BaseItemMapFeature(ItemType::PowerUp) {}
};

class PowerUpRankFeature final : public BaseItemMapFeature {
public:
    PowerUpRankFeature() : BaseItemMapFeature(ItemType::PowerUpRank) {}
};

// Spins on the two wheels: "low" and "high".
class WheelFeature final : public BaseItemMapFeature {
public:
    WheelFeature() : BaseItemMapFeature(ItemType::Wheel) {}

    void LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) override;

private:
    std::shared_ptr<CurrencyAnimationEffectController> MakeEffect(const pellavo::Item& item) override;
};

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

class AvatarPictureFeature final : public BaseItemMapFeature {
public:
    AvatarPictureFeature() : BaseItemMapFeature(ItemType::ProfilePicture) {}

    bool IsPicturePresent(const std::string& pictureId) const { return Inventory().Contains(pictureId); }

private:
    bool ShowsRows() const override { return false; }
};

class MinigameTokenFeature final : public BaseItemMapFeature {
public:
    MinigameTokenFeature() : BaseItemMapFeature(ItemType::MinigameToken) {}

    // Asks the games that have tokens, one after the other.
    void LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) override;

private:
    // They fly at the end of a round only.
    std::shared_ptr<CurrencyAnimationEffectController> MakeEffect(const pellavo::Item&) override;
};

class MinigameMegaRewardProgressFeature final : public BaseItemMapFeature {
public:
    MinigameMegaRewardProgressFeature() : BaseItemMapFeature(ItemType::MinigameMegaRewardProgressToken) {}

private:
    bool ShowsRows() const override { return false; }
};

// By the id of the season pass that they buy.
class HighwayPassTokenFeature final : public BaseItemMapFeature {
public:
    HighwayPassTokenFeature() : BaseItemMapFeature(ItemType::HighwayPassToken) {}

    using BaseItemMapFeature::Deposit;
    void Deposit(const pellavo::Item& item) override;
};

class HighwayPassDiamondFeature final : public BaseItemMapFeature {
public:
    HighwayPassDiamondFeature() : BaseItemMapFeature(ItemType::HighwayPassDiamondToken) {}

    using BaseItemMapFeature::Deposit;
    void Deposit(const pellavo::Item& item) override;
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
    // Rows show what is on the card.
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

}  // namespace Engine
