// The tab of the player's own cars, and of the parts that fit them.
#pragma once

#include <deque>
#include <memory>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/widgets/tabs.h"
#include "game/cars/car_shop.h"
#include "game/catalogue/car.h"

namespace Engine {

class CarAvatarController;
class CarAvatarCosmetics;
class CarCosmeticsController;
class CarSelectorButtonView;
class CarSelectorRarityContainerView;
class MyCarsTabView;

class MyCarsTabController final : public BaseTabController<MyCarsTabView> {
public:
    void ShowTab() override;

private:
    void OnTabInitialized() override;

    // These functions are about the list of cars.
    void ListCars();
    void AddCar(const GameContentCarAvatar& car);
    void ArrangeList();
    void ShowMarks();
    void OnShowOwnedCar(const CarShopPackModel& pack);
    // Shows the parts for the car's slots if `isExtras` is true, otherwise the car's paints.
    void ShowExtras(bool isExtras);

    // These functions are about the selected car.
    void OnCosmeticsChanged();
    void Drive(const CarAvatarCosmetics& car);
    void OnBuyClick();
    void BuyNext(std::deque<const GameContentCarAddon*> addons);
    void ShowTutorial();

    std::shared_ptr<CarCosmeticsController> _cosmetics;
    struct ListedCar {
        const GameContentCarAvatar* Car;
        stage::Ref<CarSelectorButtonView> Button;
        std::shared_ptr<CarAvatarController> Picture;
    };
    std::vector<ListedCar> _cars;
    std::vector<stage::Ref<CarSelectorRarityContainerView>> _groups;
    bool _pendingTutorial = false;
};

}  // namespace Engine
