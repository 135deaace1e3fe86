// What is held as one amount.
#pragma once

#include "framework/engine.h"
#include "game/inventory/item_feature.h"
#include "game/island/treasure_island_assets.h"

namespace Engine {

class CoinFeature final : public BaseItemCurrencyFeature {
public:
    CoinFeature() : BaseItemCurrencyFeature(ItemType::Coins) {}
};

class BingoCreditFeature final : public BaseItemCurrencyFeature {
public:
    BingoCreditFeature() : BaseItemCurrencyFeature(ItemType::BingoCredits) {}
};

class GemsFeature final : public BaseItemCurrencyFeature {
public:
    GemsFeature() : BaseItemCurrencyFeature(ItemType::Gems) {}
};

class DailyCoinFeature final : public BaseItemCurrencyFeature {
public:
    DailyCoinFeature() : BaseItemCurrencyFeature(ItemType::DailyCoin) {}
};

class DailyBingoCreditFeature final : public BaseItemCurrencyFeature {
public:
    DailyBingoCreditFeature() : BaseItemCurrencyFeature(ItemType::DailyBingoCredit) {}
};

class TrophyFeature final : public BaseItemCurrencyFeature {
public:
    TrophyFeature() : BaseItemCurrencyFeature(ItemType::Trophies) {}

private:
    // They fly at the end of a round only.
    std::shared_ptr<CurrencyAnimationEffectController> MakeEffect(const pellavo::ItemCurrency&) override;
};

// In cents: "$12.34".
class VoucherFeature final : public BaseItemCurrencyFeature {
public:
    VoucherFeature() : BaseItemCurrencyFeature(ItemType::Voucher) {}

    // Whether something that costs real money can be paid with vouchers.
    bool IsUsable(bool isRealMoney, int priceInCents) const { return isRealMoney && Amount() >= priceInCents; }
    std::string TextFormat(const ItemLayoutConfig& layout, std::int64_t amount) const override;
};

class AceFeatureToggle final : public stage::Asset {
public:
    bool AceFeatureEnabled = false;
    STAGE_DESCRIBE(AceFeatureToggle, (), AceFeatureEnabled)
};

// Each stands for a collectible that the player chooses.
class AceFeature final : public BaseItemCurrencyFeature {
public:
    AceFeature() : BaseItemCurrencyFeature(ItemType::Ace) {}

    // Until then nobody shows aces.
    bool IsFeatureEnabled() const { return _toggle.Get() && _toggle.Get()->AceFeatureEnabled; }
    void ClaimAceRequest(int collectibleId, ResultCallback onComplete);

private:
    void Initialize() override;

    SharedAsset<AceFeatureToggle> _toggle{"AceFeatureToggle"};
};

class GoldenSpinTokenFeature final : public BaseItemCurrencyFeature {
public:
    GoldenSpinTokenFeature() : BaseItemCurrencyFeature(ItemType::GoldenSpinToken) {}
};

class AccomplishmentPointsFeature final : public BaseItemCurrencyFeature {
public:
    AccomplishmentPointsFeature() : BaseItemCurrencyFeature(ItemType::AccomplishmentPoints) {}

private:
    bool ShowsRows() const override { return false; }
};

// They count while a season runs, and are nothing between seasons.
class HighwayPassPointsFeature final : public BaseItemCurrencyFeature {
public:
    HighwayPassPointsFeature() : BaseItemCurrencyFeature(ItemType::HighwayPassPoints) {}

    using BaseItemCurrencyFeature::Deposit;
    void Deposit(const pellavo::ItemCurrency& item) override;

private:
    bool ShowsRows() const override;
};

// What is found on the island looks as its event wants. The event also sets the amounts, whenever its state changes.
class TreasureIslandItemFeature : public BaseItemCurrencyFeature {
public:
    using SpriteOfEvent = std::shared_ptr<const stage::Sprite> TreasureIslandAssetConfig::*;
    TreasureIslandItemFeature(ItemType type, SpriteOfEvent sprite) : BaseItemCurrencyFeature(type), _sprite(sprite) {}

    void LoadItemSprite(const pellavo::ItemCurrency& item, Style style, SpriteCallback onLoaded) override;

private:
    bool FliesOwnIcon() const override { return true; }

    const SpriteOfEvent _sprite;
};

class TreasureIslandFragmentFeature final : public TreasureIslandItemFeature {
public:
    TreasureIslandFragmentFeature()
        : TreasureIslandItemFeature(
              ItemType::TreasureIslandKeyFragments, &TreasureIslandAssetConfig::KeyFragmentSprite) {}
};

class TreasureIslandKeyFeature final : public TreasureIslandItemFeature {
public:
    TreasureIslandKeyFeature()
        : TreasureIslandItemFeature(ItemType::TreasureIslandKeys, &TreasureIslandAssetConfig::KeySprite) {}
};

class TreasureIslandBonusChestBoostTokenFeature final : public TreasureIslandItemFeature {
public:
    TreasureIslandBonusChestBoostTokenFeature()
        : TreasureIslandItemFeature(
              ItemType::TreasureIslandBonusChestBoostToken, &TreasureIslandAssetConfig::BonusChestBoostToken) {}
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
