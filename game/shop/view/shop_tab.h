// One tab of the shop: packs and, beside them, banners of offers and a widget such as the bag of power-ups.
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
    // Fills the tab with the current offers. Calls back once, when everything that can be loaded has been loaded.
    void UpdateShop(ResultCallback onComplete);

    void ShowTab() override;

private:
    void OnTabInitialized() override;
    void OnDispose() override;
    // Null if the server has no shop for this tab, or if the player may not see it yet.
    std::shared_ptr<const ShopModel> Model() const;
    void AddOwnWidget();
    void AddBanners(const ShopModel& shop);
    void AddBanner(const std::shared_ptr<ViewControllerBase>& banner);
    void RemoveBanner(const ViewControllerBase& banner);
    void AddPacks(const std::shared_ptr<const ShopModel>& shop, std::size_t next, std::function<void()> end);
    std::shared_ptr<CurrencyShopPackController> MakePack(const std::shared_ptr<const PackModel>& pack);
    template <class T>
    std::shared_ptr<T> AddWidget();

    void OnShopsUpdated();
    void CleanUp();
    // Registers a part of the tab that is about to load. Call the returned function when this part is done. The tab is
    // filled when all parts are done. Parts from before the last UpdateShop are ignored.
    std::function<void()> BeginPart();
    void UpdateButton();

    // Packs and banners: everything that is replaced when the shop has new offers.
    std::vector<std::shared_ptr<ControllerBase>> _goods;
    std::vector<std::shared_ptr<ViewControllerBase>> _banners;
    std::shared_ptr<ViewControllerBase> _ownWidget;
    std::shared_ptr<int> _partsToLoad;
    ResultCallback _onFilled;
    // Whether new offers are waiting until the player has finished paying.
    bool _isOutdated = false;
};

}  // namespace Engine
