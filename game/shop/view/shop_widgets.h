// What stands beside the goods: what the player has of them, a chest that costs nothing, and the sign of a sale.
#pragma once

#include <map>
#include <memory>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/boosters/booster_countdown.h"

namespace stage {
class Sprite;
}
namespace pellavo {
class ShopGetResponse_Shop_Sale;
}

namespace Engine {

class ShopBoostersInventoryView;
class ShopMysteryChestView;
class ShopPowerupsInventoryView;
class ShopSaleBannerView;
enum class PowerUpType;

// The clock of the daub alerts.
class ShopBoostersInventoryController final : public BaseViewController<ShopBoostersInventoryView> {
public:
    std::string DefaultAssetName() const override { return "ShopBoostersInventory"; }
    // What is bought flies across it.
    stage::Ref<stage::Object> PurchaseAnimationContainer;

    void UpdateBoostersCount();
    void AnimatePurchase(stage::Vector3 flyFrom, std::shared_ptr<const stage::Sprite> sprite, float delay);

private:
    void OnViewLoaded() override;
    void InitializeAutoInTransition() override {}

    BoosterCountdown _countdown;
};

// The bag with all power-ups, a row for each rank.
class ShopPowerupsInventoryController final : public BaseViewController<ShopPowerupsInventoryView> {
public:
    std::string DefaultAssetName() const override { return "ShopPowerupsInventory"; }
    stage::Ref<stage::Object> PurchaseAnimationContainer;

    // A power-up hops in. The bag counts it when it lands.
    void AnimatePurchase(PowerUpType powerup, stage::Vector3 flyFrom, float delay);

private:
    void OnViewLoaded() override;
    void InitializeAutoInTransition() override {}
    void UpdateCounts();
};

// The free chest that comes now and then.
class ShopMysteryChestController final : public BaseViewController<ShopMysteryChestView> {
public:
    std::string DefaultAssetName() const override { return "ShopMysteryChest"; }

    // He has taken the last one: its place on the shelf is free.
    std::function<void(const stage::Object& widget)> OnLastTaken;

private:
    void OnViewLoaded() override;
    void InitializeAutoInTransition() override {}
    void ShowCooldown();
    void OnClaim();
    void Reveal(std::shared_ptr<const stage::Sprite> chest);
    void LeaveIfLast();
};

// By the sale's own template.
class ShopSaleBannerController final : public BaseViewController<ShopSaleBannerView> {
public:
    std::string DefaultAssetName() const override { return {}; }
    void Init(const pellavo::ShopGetResponse_Shop_Sale& sale);

private:
    void OnViewLoaded() override;
    void InitializeAutoInTransition() override {}

    std::int64_t _endsAt = 0;
};

}  // namespace Engine
