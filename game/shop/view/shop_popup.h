// The shop: a tab for each kind of item, in the order of ShopType. ShopFeature opens it.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/widgets/tabs.h"
#include "game/catalogue/sellable.h"

namespace Engine {

class ShopPopupView;

class ShopPopupController final
    : public BaseTabViewController<ShopPopupView, NoModel, BasePopupController<ShopPopupView>> {
public:
    std::string DefaultAssetName() const override { return "ShopPopup"; }
    // Call this before showing the popup.
    void Init(ShopType firstTab);

private:
    void OnViewLoaded() override;
    void OnPostLoadAssets(ResultCallback onComplete) override;
    void OnChildrenDisposed() override;

    void ShowGuides();
    void UpdateShopBonus();
};

}  // namespace Engine
