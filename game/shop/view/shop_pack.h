// A pack in the shop: its contents, and the button that buys it. After a purchase, a parcel shows the items, or they
// fly straight to the counter or bag where the shop shows what the player owns.
#pragma once

#include <functional>
#include <memory>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/payments/shop_model.h"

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

// Sells coins, credits and gems.
class CurrencyShopPackController : public BaseViewController<BaseShopPackView, const PackModel> {
public:
    using ViewClass = CurrencyShopPackView;
    std::string DefaultAssetName() const override { return "ShopPackCurrency"; }

protected:
    void OnViewLoaded() override;
    // Does nothing: the pack has no transition of its own, and appears together with its tab.
    void InitializeAutoInTransition() override {}
    // Called after a successful purchase, to show what was bought. The player gets the items even if this function
    // shows nothing.
    virtual void GrantPurchase(PurchaseResult& result);
};

// Sells coins, credits and gems with the bonus items of a sale.
class CurrencyBonusShopPackController final : public CurrencyShopPackController {
public:
    using ViewClass = CurrencyBonusShopPackView;
    std::string DefaultAssetName() const override { return "ShopPackCurrencyBonusReward"; }
};

// Sells boosters. They fly to the clock of the daub alert, beside the packs.
class BoosterShopPackController final : public CurrencyShopPackController {
public:
    using ViewClass = BoosterShopPackView;
    std::string DefaultAssetName() const override { return "ShopPackBooster"; }
    std::weak_ptr<ShopBoostersInventoryController> BoostersInventory;

private:
    void GrantPurchase(PurchaseResult& result) override;
};

// Sells power-ups. They hop into the bag beside the packs.
class PowerupShopPackController final : public CurrencyShopPackController {
public:
    using ViewClass = PowerupShopPackView;
    std::string DefaultAssetName() const override { return "ShopPackPowerups"; }
    std::weak_ptr<ShopPowerupsInventoryController> PowerupsInventory;

private:
    void GrantPurchase(PurchaseResult& result) override;
    void AnimatePowerupsGrant(const pellavo::Items& items);
};

// Sells chests. They fly to the counter of the player's chests.
class ChestShopPackController final : public CurrencyShopPackController {
public:
    using ViewClass = ChestShopPackView;
    // A chest can have a template of its own: "ShopPackChest_" and the name of the chest's asset.
    std::string ConfigAssetName() const override;
    std::string DefaultAssetName() const override { return "ShopPackChest"; }

private:
    void GrantPurchase(PurchaseResult& result) override;
};

}  // namespace Engine
