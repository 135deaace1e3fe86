// The lobby's sales tile. If there is only one sale, a press opens it. Otherwise the sales take turns on the tile, and
// a press unfolds a menu.
#include <algorithm>

#include "framework/assets/asset_bundles_service.h"
#include "framework/core/back_handle_service.h"
#include "framework/ui/view_controller.h"
#include "game/lobby/lobby_tile.h"
#include "game/mail/inbox_feature.h"
#include "game/offers/open_sales.h"
#include "game/offers/rolling_sales_feature.h"
#include "game/shop/shop_feature.h"
#include "game/shop/view/shop_sale_banner_view.h"

namespace Engine {

// A place in the menu. It shows one sale until that sale is over or, in the last place, until a new sale finds no free
// place.
class SalesMenuContainerView final : public BaseView<> {
public:
    stage::Ref<LobbyTile> Button;
    stage::Ref<stage::Object> SignPlace;

    bool IsFree() const { return _sale.Hri.empty(); }
    const OpenSale& Sale() const { return _sale; }
    // Gives the place to a sale. The place stays hidden until SetSign is called.
    void Take(const OpenSale& sale) {
        Leave();
        _sale = sale;
    }
    // Updates the sale, whose end may have changed.
    void Renew(const OpenSale& sale) { _sale = sale; }
    void Leave() {
        _sale = {};
        if (MenuView) MenuView->GetObject().Destroy();
        MenuView = {};
        GetObject().Hide();
    }
    void SetSign(ShopSaleBannerView& sign) {
        MenuView = &sign;
        sign.GetObject().SetParent(SignPlace.Get(), stage::Reparent::KeepLocal);
        GetObject().Show();
    }
    // The sign of the sale. Null until it is loaded.
    stage::Ref<ShopSaleBannerView> MenuView;

private:
    OpenSale _sale;

    STAGE_DESCRIBE(SalesMenuContainerView, (BaseView<>), Button, SignPlace)
};
STAGE_REGISTER(SalesMenuContainerView);

class SalesButtonView final : public SubView<> {
public:
    stage::Ref<LobbyTile> _salesButton;
    stage::Ref<stage::Object> _buttonContainer;
    stage::Ref<Transition> ButtonTransition;
    // How many seconds a sale stays on the tile before the next one takes its turn.
    float ActiveSeconds = 7;
    stage::Ref<Transition> _menuContainer;
    // Covers everything but the menu. A press closes the menu.
    stage::Ref<stage::Button> _curtain;
    std::vector<stage::Ref<SalesMenuContainerView>> _menuButtonContainers;
    // Shop sales with one of these words in their name are left out.
    std::vector<std::string> DisableShopSalesKeyWords;

    STAGE_DESCRIBE(SalesButtonView, (SubView<>), _salesButton, _buttonContainer, ButtonTransition, ActiveSeconds,
        _menuContainer, _curtain, _menuButtonContainers, DisableShopSalesKeyWords)
};

class SalesButtonController final : public BaseViewController<SalesButtonView>, public IBackHandleFeatureListener {
    using Place = SalesMenuContainerView;

    void OnViewLoaded() override {
        const auto refresh = [this] { AddAllSales(); };
        const auto train = GetFeature<RollingSalesFeature>();
        Keep(GetFeature<InboxFeature>()->OnSalesUpdated.Subscribe(refresh));
        Keep(GetFeature<ShopFeature>()->OnSalesUpdated.Subscribe(refresh));
        Keep(train->RollingSaleAssetLoaded.Subscribe(refresh));
        Keep(train->RollingSalesAreEmpty.Subscribe(refresh));
        Keep(View()->_salesButton->OnPress().Subscribe([this] { OnSalesClicked(); }));
        Keep(View()->_curtain->OnClick.Subscribe([this] { CloseMenu(); }));
        for (const auto& place : View()->_menuButtonContainers) {
            place->Leave();
            Keep(place->Button->OnPress().Subscribe([this, place] {
                const auto show = place->Sale().Show;
                CloseMenu();
                show();
            }));
        }
        AddAllSales();
    }
    void OnChildrenDisposed() override {
        if (_rotation) _rotation->StopTimer();
        CloseMenu();
    }

    void AddAllSales() {
        const auto former =
            std::exchange(_sales, FindOpenSales(*GetServiceResolver(), View()->DisableShopSalesKeyWords));
        const auto& places = View()->_menuButtonContainers;
        for (const auto& place : places)
            if (!place->IsFree() && !Has(_sales, place->Sale().Hri)) place->Leave();
        for (const OpenSale& sale : _sales) {
            if (Place* const place = FindPlace(sale.Hri)) {
                place->Renew(sale);
                CountDown(*place, sale);
                continue;
            }
            if (Place* const place = FindPlace({})) PutUp(*place, sale);
            // If all places are taken, a new sale replaces the one in the last place.
            else if (!Has(former, sale.Hri)) PutUp(*places.back(), sale);
        }
        ShowOnTile();
    }

    static bool Has(const std::vector<OpenSale>& sales, const std::string& hri) {
        return std::ranges::find(sales, hri, &OpenSale::Hri) != sales.end();
    }
    // Finds the place of this sale, or the first free place if the name is empty. Null if there is none.
    Place* FindPlace(const std::string& hri) const {
        for (const auto& place : View()->_menuButtonContainers)
            if (place->Sale().Hri == hri) return place.Get();
        return nullptr;
    }

    void PutUp(Place& place, const OpenSale& sale) {
        place.Take(sale);
        CountDown(place, sale);
        GetAssetBundlesService()->LoadAsset<ShopSaleBannerView>(
            sale.Sign, WhileAlive([this, &place, hri = sale.Hri](const Result<stage::Ref<ShopSaleBannerView>>& sign) {
                if (sign.Failed() || !sign.Data()) return;
                // Drop the sign if the place now shows another sale, or already has this sign.
                if (place.Sale().Hri != hri || place.MenuView) return sign.Data()->GetObject().Destroy();
                place.SetSign(*sign.Data());
                ShowOnTile();
            }));
    }
    void CountDown(const Place& place, const OpenSale& sale) {
        place.Button->CountDownTo(sale.EndsAt, WhileAlive([this] { AddAllSales(); }));
    }

    // The places whose signs are loaded, in the order of the sales.
    std::vector<Place*> Shown() const {
        std::vector<Place*> shown;
        for (const OpenSale& sale : _sales)
            if (Place* const place = FindPlace(sale.Hri); place && place->MenuView) shown.push_back(place);
        return shown;
    }

    static auto Find(const std::vector<Place*>& places, const std::string& hri) {
        return std::ranges::find(places, hri, [](const Place* place) { return place->Sale().Hri; });
    }

    // Updates the tile. The sale on it stays until its turn is over or the sale itself ends.
    void ShowOnTile() {
        const auto shown = Shown();
        View()->_salesButton->SetShown(!shown.empty());
        if (shown.empty()) return CloseMenu();
        if (Find(shown, _onTile) == shown.end()) ShowSign(*shown.front());
        if (shown.size() > 1 && !_rotation)
            _rotation = GetTimerService()->StartTimer(View()->ActiveSeconds, WhileAlive([this] { TakeTurns(); }));
    }

    // Shows the next sale on the tile.
    void TakeTurns() {
        _rotation.reset();
        if (Shown().size() < 2) return ShowOnTile();
        View()->ButtonTransition->StartTransition(Transition::TransitionType::Out, WhileAlive([this] {
            const auto shown = Shown();
            const auto current = Find(shown, _onTile);
            const bool isLast = current == shown.end() || current + 1 == shown.end();
            if (!shown.empty()) ShowSign(isLast ? *shown.front() : **(current + 1));
            View()->ButtonTransition->StartTransition(Transition::TransitionType::In, {});
            ShowOnTile();
        }));
    }

    void ShowSign(const Place& place) {
        _onTile = place.Sale().Hri;
        stage::Object& container = *View()->_buttonContainer;
        for (std::size_t i = 0; i < container.ChildCount(); ++i) container.Child(i)->Destroy();
        place.MenuView->GetObject().Clone(&container);
        View()->_salesButton->CountDownTo(place.Sale().EndsAt);
    }

    void OnSalesClicked() {
        if (_isOpen) return CloseMenu();
        const auto shown = Shown();
        if (shown.empty()) return;
        if (shown.size() == 1) {
            const auto show = shown.front()->Sale().Show;
            return show();
        }
        // Put the sale that was on the tile at the beginning of the menu.
        if (Place* const pressed = FindPlace(_onTile)) pressed->GetObject().SetAsFirstSibling();
        _isOpen = true;
        GetService<IBackHandleService>()->Register(*this, BackHandlePriority::Popup);
        View()->_menuContainer->StartTransition(Transition::TransitionType::In, {});
    }

    void CloseMenu() {
        if (!std::exchange(_isOpen, false)) return;
        if (const auto back = GetService<IBackHandleService>()) back->Unregister(*this);
        View()->_menuContainer->StartTransition(Transition::TransitionType::Out, {});
    }
    BackHandleResult OnBackButtonPressed() override {
        CloseMenu();
        return BackHandleResult::Handled;
    }

    std::vector<OpenSale> _sales;
    // The name (OpenSale::Hri) of the sale on the tile.
    std::string _onTile;
    TimerPtr _rotation;
    bool _isOpen = false;
};
REGISTER_SCREEN(SalesButtonView, SalesButtonController);

}  // namespace Engine
