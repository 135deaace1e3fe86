// The widgets beside the packs: what the player already has, the free chest, and the banners of sales.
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

// Shows the time left on the daub alert.
class ShopBoostersInventoryController final : public BaseViewController<ShopBoostersInventoryView> {
public:
    std::string DefaultAssetName() const override { return "ShopBoostersInventory"; }
    // The parent of the images that fly here after a purchase.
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

    // Makes a power-up hop into the bag. Its number goes up when it lands.
    void AnimatePurchase(PowerUpType powerup, stage::Vector3 flyFrom, float delay);

private:
    void OnViewLoaded() override;
    void InitializeAutoInTransition() override {}
    void UpdateCounts();
};

// The free chest that the player can claim after each cooldown.
class ShopMysteryChestController final : public BaseViewController<ShopMysteryChestView> {
public:
    std::string DefaultAssetName() const override { return "ShopMysteryChest"; }

    // Called when the player has taken the last free chest, and the widget is no longer needed.
    std::function<void(const stage::Object& widget)> OnLastTaken;

private:
    void OnViewLoaded() override;
    void InitializeAutoInTransition() override {}
    void ShowCooldown();
    void OnClaim();
    void Reveal(std::shared_ptr<const stage::Sprite> chest);
    void RemoveIfLast();
};

// The banner of a sale, made from the sale's own template.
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
