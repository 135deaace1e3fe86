// The tab of the garage's shop, with shelves of cars and paints.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/widgets/tabs.h"
#include "game/cars/car_shop.h"
#include "stage/core/geometry.h"

namespace Engine {

class CarAvatarController;
class CarShopCategoryButtonView;
class CarShopCategoryView;
class CarShopPackView;
class CarShopTabView;

// The places of the packs on a shelf, measured from its upper left corner. A shelf has two rows. A pack that is one row
// high stands below earlier packs if there is room, otherwise beside them. On a portrait screen, each pack has a row of
// its own.
struct ShelfPlan {
    std::vector<stage::Rect> Places;
    stage::Vector2 Size;

    // Fits the shelf into the width `room`. The packs on a short shelf get wider and are centred. If the shelf is only
    // a little too long, they get narrower.
    void Fill(float room);
};
ShelfPlan PlanShelf(const std::vector<CarShopPackType>& packs, float cell, float spacing);
ShelfPlan PlanUprightShelf(const std::vector<CarShopPackType>& packs, stage::Vector2 row, float spacing);

class CarShopPackController final : public BaseViewController<CarShopPackView, const CarShopPackModel> {
public:
    // `onShown` is called once, when the image has been loaded or has failed to load.
    void Init(std::function<void()> onShown);

private:
    void OnViewLoaded() override;
    void InitializeAutoInTransition() override {}
    void UpdateState();
    void OnClick();
};

class CarShopTabController final : public BaseTabController<CarShopTabView> {
public:
    // Calls back once, when the images on all shelves have been loaded or have failed to load. Doesn't call back if the
    // shelves are filled again before that.
    void WhenImagesLoaded(std::function<void()> onFilled);

private:
    void OnTabInitialized() override;
    // Drop the callback: it would keep the garage alive, and this tab with it.
    void OnDispose() override { _onImagesLoaded = {}; }
    void FitShelves();
    void ArrangeShelves();
    void ScrollToStart();
    void Fill();
    void FillShelf(const CarShopCategoryData& category, CarShopCategoryView& shelf);
    void SelectCategory(std::size_t index);
    void ShowTutorialCar();

    std::vector<stage::Ref<CarShopCategoryView>> _shelves;
    std::vector<stage::Ref<CarShopCategoryButtonView>> _buttons;
    // The packs on each shelf.
    std::vector<std::vector<std::shared_ptr<CarShopPackController>>> _packs;
    stage::Subscriptions _clicks;
    std::size_t _category = 0;
    int _imagesToLoad = 0;
    std::function<void()> _onImagesLoaded;
    // Whether new offers are waiting until the current purchase has ended.
    bool _isOutdated = false;
};

}  // namespace Engine
