// One card on a shelf of the shop: what is sold, and the button that buys it. What happens then depends on the goods: a
// parcel comes, or they go straight to where the player keeps them.
#pragma once

#include <functional>
#include <memory>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/shop/shop_model.h"

namespace pellavo {
class Items;
}

namespace Engine {

class BaseShopPackView;
class BoosterShopPackView;
class ChestShopPackView;
class CurrencyBonusShopPackView;
class CurrencyShopPackView;
class PowerupShopPackView;
class PurchaseResult;
class ShopBoostersInventoryController;
class ShopPowerupsInventoryController;

// Money for coins, credits and gems.
class CurrencyShopPackController : public BaseViewController<BaseShopPackView, const PackModel> {
public:
    using ViewClass = CurrencyShopPackView;
    std::string DefaultAssetName() const override { return "ShopPackCurrency"; }

protected:
    void OnViewLoaded() override;
    // A card comes with its tab.
    void InitializeAutoInTransition() override {}
    // It was bought. The player has it at the latest when nobody holds its reward any more.
    virtual void GrantPurchase(PurchaseResult& result);
};

// The same, with something on top.
class CurrencyBonusShopPackController final : public CurrencyShopPackController {
public:
    using ViewClass = CurrencyBonusShopPackView;
    std::string DefaultAssetName() const override { return "ShopPackCurrencyBonusReward"; }
};

// Fly to their clock.
class BoosterShopPackController final : public CurrencyShopPackController {
public:
    using ViewClass = BoosterShopPackView;
    std::string DefaultAssetName() const override { return "ShopPackBooster"; }
    std::weak_ptr<ShopBoostersInventoryController> BoostersInventory;

private:
    void GrantPurchase(PurchaseResult& result) override;
};

// Hop into the bag.
class PowerupShopPackController final : public CurrencyShopPackController {
public:
    using ViewClass = PowerupShopPackView;
    std::string DefaultAssetName() const override { return "ShopPackPowerups"; }
    std::weak_ptr<ShopPowerupsInventoryController> PowerupsInventory;

private:
    void GrantPurchase(PurchaseResult& result) override;
    void AnimatePowerupsGrant(const pellavo::Items& items);
};

// Fly to their counter.
class ChestShopPackController final : public CurrencyShopPackController {
public:
    using ViewClass = ChestShopPackView;
    // Some chests may have cards of their own.
    std::string ConfigAssetName() const override;
    std::string DefaultAssetName() const override { return "ShopPackChest"; }

private:
    void GrantPurchase(PurchaseResult& result) override;
};

}  // namespace Engine
