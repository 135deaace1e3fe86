// Items that are counted as a single amount.
#pragma once

#include "framework/engine.h"
#include "game/inventory/item_feature.h"
#include "game/inventory/joint_claims.h"
#include "game/inventory/shared_asset.h"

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

class TrophyFeature final : public BaseItemCurrencyFeature {
public:
    TrophyFeature() : BaseItemCurrencyFeature(ItemType::Trophies) {}

private:
    // Returns null: trophies don't fly from rows, only from the summary at the end of a round.
    std::shared_ptr<CurrencyAnimationEffectController> MakeEffect(const pellavo::ItemCurrency&) override;
};

// Vouchers, in cents. Rows show them as "$12.34".
class VoucherFeature final : public BaseItemCurrencyFeature {
public:
    VoucherFeature() : BaseItemCurrencyFeature(ItemType::Voucher) {}

    // Whether vouchers can pay this price. It must be in real money, and the vouchers must cover all of it.
    bool IsUsable(bool isRealMoney, int priceInCents) const { return isRealMoney && Amount() >= priceInCents; }
    std::string TextFormat(const ItemLayoutConfig& layout, std::int64_t amount) const override;
};

class AceFeatureToggle final : public stage::Asset {
public:
    bool AceFeatureEnabled = false;
    STAGE_DESCRIBE(AceFeatureToggle, (), AceFeatureEnabled)
};

// Aces. The player can exchange each one for a collectible of their choice.
class AceFeature final : public BaseItemCurrencyFeature {
public:
    AceFeature() : BaseItemCurrencyFeature(ItemType::Ace) {}

    // Whether screens show aces. False until the toggle has been loaded.
    bool IsFeatureEnabled() const { return _toggle.Get() && _toggle.Get()->AceFeatureEnabled; }
    void ClaimAceRequest(int collectibleId, ResultCallback onComplete);

private:
    void Initialize() override;

    SharedAsset<AceFeatureToggle> _toggle{"AceFeatureToggle"};
    JointClaims<Result<>> _claims;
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

}  // namespace Engine
