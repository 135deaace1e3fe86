// One tab of the shop: its goods, and beside them what its kind has in addition.
#pragma once

#include <memory>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/widgets/tabs.h"
#include "game/catalogue/sellable.h"
#include "game/shop/view/shop_tab_view.h"

namespace Engine {

class CurrencyShopPackController;
struct PackModel;
struct ShopModel;

class ShopTabController final : public BaseTabController<ShopTabView> {
public:
    // Fills it. Calls back once, when all that can be loaded is there.
    void UpdateShop(ResultCallback onComplete);

    void ShowTab() override;

private:
    void OnTabInitialized() override;
    void OnDispose() override;
    // Nothing when there is none, or the player may not see it yet.
    std::shared_ptr<const ShopModel> Model() const;
    void AddOwnWidget();
    void AddBanners(const ShopModel& shop);
    void AddBanner(const std::shared_ptr<ViewControllerBase>& banner);
    void TakeDown(const ViewControllerBase& banner);
    void AddPacks(const std::shared_ptr<const ShopModel>& shop, std::size_t next, std::function<void()> end);
    std::shared_ptr<CurrencyShopPackController> MakePack(const std::shared_ptr<const PackModel>& pack);
    template <class T>
    std::shared_ptr<T> AddWidget();

    void OnShopsUpdated();
    void CleanUp();
    // Ends one part. Those of shelves that have been cleared meanwhile do not count.
    std::function<void()> BeginPart();
    void UpdateButton();

    // Everything that goes when the shop has new offers.
    std::vector<std::shared_ptr<ControllerBase>> _goods;
    std::vector<std::shared_ptr<ViewControllerBase>> _banners;
    std::shared_ptr<ViewControllerBase> _ownWidget;
    std::shared_ptr<int> _partsToLoad;
    ResultCallback _onFilled;
    // New offers wait until the player has paid.
    bool _isOutdated = false;
};

}  // namespace Engine
