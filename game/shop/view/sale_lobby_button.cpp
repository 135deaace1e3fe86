// The button in the lobby that shows the current sale and opens the shop. Hidden if there is no sale.
#include "framework/assets/asset_bundles_service.h"
#include "framework/ui/view_controller.h"
#include "game/payments/shop_model.h"
#include "game/session/server_time_service.h"
#include "game/shop/shop_feature.h"
#include "game/shop/view/shop_sale_banner_view.h"
#include "protocol/cmdDataShopGet.pb.h"
#include "stage/widgets/button.h"

namespace Engine {

// The icon is a separate asset that the controller loads and hands over. The view only places it
// inside the button.
class ShopSaleLobbyButtonView final : public SubView<> {
public:
    void EnableSalesButton(bool isEnabled) { GetObject().SetActive(isEnabled); }
    // Empties the container before the new icon moves in, so icons don't pile up and the new one
    // isn't destroyed with the old. KeepLocal preserves the position and scale that the icon has
    // in its asset.
    void SetIcon(ShopSaleBannerView& icon) {
        stage::Object& place = _buttonContainer->GetObject();
        for (std::size_t i = 0; i < place.ChildCount(); ++i) place.Child(i)->Destroy();
        icon.GetObject().SetParent(&place, stage::Reparent::KeepLocal);
    }

    stage::Ref<stage::Button> _buttonContainer;

    STAGE_DESCRIBE(ShopSaleLobbyButtonView, (SubView<>), _buttonContainer)
};

class ShopSaleLobbyButtonController final : public BaseViewController<ShopSaleLobbyButtonView> {
    void OnViewLoaded() override {
        Keep(GetFeature<ShopFeature>()->OnSalesUpdated.Subscribe([this] { UpdateSaleButton(); }));
        // Reads the shop type at the moment of the click, so the button opens the shop whose sale
        // was chosen last.
        Keep(View()->_buttonContainer->OnClick.Subscribe(
            [this] { GetFeature<ShopFeature>()->ShowShopPopup(_currentSaleShop); }));
        UpdateSaleButton();
    }

    // Shows a sale of credits or, if the server has sent none, a sale of coins.
    void UpdateSaleButton() {
        const auto shop = GetFeature<ShopFeature>();
        // The order is the priority. Only a missing model or an empty list leads on to coins: if
        // credits have sales but none can be shown, the button is hidden.
        for (const ShopType type : {ShopType::BingoCredits, ShopType::Coins}) {
            const auto model = shop->TryGetShopModel(type);
            if (!model || model->Sales.empty()) continue;
            _currentSaleShop = type;
            return ShowFirst(*model);
        }
        View()->EnableSalesButton(false);
    }

    // Picks the first sale that is running now and has an icon: "Summer" needs the asset
    // "Summer_Icon".
    void ShowFirst(const ShopModel& shop) {
        const auto time = GetService<ServerTimeService>();
        const auto sale = std::ranges::find_if(shop.Sales, [&](const auto& sale) {
            return time->IsTimeSpanCurrentlyActive(sale->timerange().startsat(), sale->timerange().endsat()) &&
                   GetAssetBundlesService()->AssetExists(sale->assetname() + "_Icon");
        });
        View()->EnableSalesButton(sale != shop.Sales.end());
        if (sale == shop.Sales.end()) return;
        // The button is already visible while the icon loads. If loading fails, the container
        // keeps what it had.
        GetAssetBundlesService()->LoadAsset<ShopSaleBannerView>(
            (*sale)->assetname() + "_Icon", WhileAlive([this](const Result<stage::Ref<ShopSaleBannerView>>& icon) {
                if (icon.Success() && icon.Data()) View()->SetIcon(*icon.Data());
            }));
    }

    ShopType _currentSaleShop = ShopType::BingoCredits;
};
REGISTER_SCREEN(ShopSaleLobbyButtonView, ShopSaleLobbyButtonController);

}  // namespace Engine
