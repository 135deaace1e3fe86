// Popups that show a single car: to buy it, to look at it, and to present it after the purchase.
#pragma once

#include <functional>
#include <memory>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/cars/car_shop.h"

namespace Engine {

class BaseCarPopupView;
class CarAvatarController;
class CarCosmeticsController;
class CarPurchaseCompletePopupView;
class CarPurchasePopupView;

class CarPurchasePopupController final : public BasePopupController<CarPurchasePopupView> {
public:
    std::string DefaultAssetName() const override { return "CarPurchasePopup"; }
    // `wanted` is the pack that the player has pressed: the car itself, or one of its paints.
    void Init(std::shared_ptr<const CarShopPackModel> pack, std::shared_ptr<const CarShopPackModel> wanted) {
        _pack = std::move(pack);
        _wanted = std::move(wanted);
    }

private:
    void OnViewLoaded() override;
    void OnPostLoadAssets(ResultCallback onComplete) override;
    void OnChildrenDisposed() override;
    void ShowOffer();
    void OnPurchased();
    // Returns the paint that the player is trying on, and has to buy in addition to the car. Null if it is the default
    // paint, which comes with the car.
    const GameContentCarAddon* WantedPaint() const;

    std::shared_ptr<const CarShopPackModel> _pack, _wanted;
    std::shared_ptr<CarCosmeticsController> _cosmetics;
    bool _isBought = false;
};

// Shows a car that is part of a reward. The player can look at it in each of its paints.
class CarPreviewPopupController final : public BasePopupController<BaseCarPopupView> {
public:
    std::string DefaultAssetName() const override { return "CarPreviewPopup"; }
    void Init(const GameContentCarAvatar& car);

private:
    void OnViewLoaded() override;
    void OnPostLoadAssets(ResultCallback onComplete) override;

    const GameContentCarAvatar* _car = nullptr;
};

// Presents the player's new car, which drives in between two curtains.
class CarPurchaseCompletePopupController final : public BasePopupController<CarPurchaseCompletePopupView> {
public:
    std::string DefaultAssetName() const override { return "CarPurchaseCompletePopup"; }
    void Init(const GameContentCarAvatar& car, std::function<void()> onCurtain) {
        _car = &car;
        _onCurtain = std::move(onCurtain);
    }

private:
    void OnViewLoaded() override;
    void PopupStateChanged() override;
    void OnChildrenDisposed() override;
    void Arrive();

    const GameContentCarAvatar* _car = nullptr;
    std::function<void()> _onCurtain;
    std::shared_ptr<CarAvatarController> _avatar;
};

}  // namespace Engine
