// The garage's shop: shelves of cars and paints.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/widgets/tabs.h"
#include "game/garage/car_shop.h"
#include "stage/core/geometry.h"

namespace Engine {

class CarAvatarController;
class CarShopCategoryButtonView;
class CarShopCategoryView;
class CarShopPackView;
class CarShopTabView;

// Where the packs of a shelf stand, from its upper left corner. It has two rows, in which small packs go below what
// stands before them. On an upright screen each has a row to itself.
struct ShelfPlan {
    std::vector<stage::Rect> Places;
    stage::Vector2 Size;

    // What stands on a short one gets wider, and into the middle. Where little room is missing, all of it gets
    // narrower.
    void Fill(float room);
};
ShelfPlan PlanShelf(const std::vector<CarShopPackType>& packs, float cell, float spacing);
ShelfPlan PlanUprightShelf(const std::vector<CarShopPackType>& packs, stage::Vector2 row, float spacing);

class CarShopPackController final : public BaseViewController<CarShopPackView, const CarShopPackModel> {
public:
    // Once, when its picture has come or can't.
    void Init(std::function<void()> onShown);

private:
    void OnViewLoaded() override;
    void InitializeAutoInTransition() override {}
    void UpdateState();
    void OnClick();
};

class CarShopTabController final : public BaseTabController<CarShopTabView> {
public:
    // Once, when the first shelf is full.
    void WhenFilled(std::function<void()> onFilled);

private:
    void OnTabInitialized() override;
    // Whoever waits for the shelf holds the garage, and so this tab.
    void OnDispose() override { _onFilled = {}; }
    void FitShelves();
    void ArrangeShelves();
    // Its left end, or its top.
    void BeginShelf();
    void Fill();
    void FillShelf(const CarShopCategoryData& category, CarShopCategoryView& shelf);
    void SelectCategory(std::size_t index);
    void ShowTutorialCar();

    std::vector<stage::Ref<CarShopCategoryView>> _shelves;
    std::vector<stage::Ref<CarShopCategoryButtonView>> _buttons;
    // Of each shelf.
    std::vector<std::vector<std::shared_ptr<CarShopPackController>>> _packs;
    stage::Subscriptions _clicks;
    std::size_t _category = 0;
    int _picturesToCome = 0;
    std::function<void()> _onFilled;
    // New offers wait until he has paid.
    bool _isOutdated = false;
};

}  // namespace Engine
