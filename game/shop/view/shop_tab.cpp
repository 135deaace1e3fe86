#include "game/shop/view/shop_tab.h"

#include "framework/core/operations_queue.h"
#include "framework/logs/debugger.h"
#include "game/boosters/timed_booster_feature.h"
#include "game/chests/chest_feature.h"
#include "game/guide/tooltip_feature.h"
#include "game/mail/mail_message.h"
#include "game/payments/payments_service.h"
#include "game/payments/shop_model.h"
#include "game/session/server_time_service.h"
#include "game/shop/shop_feature.h"
#include "game/shop/view/inbox_banner.h"
#include "game/shop/view/shop_pack.h"
#include "game/shop/view/shop_widgets.h"
#include "protocol/cmdDataShopGet.pb.h"

namespace Engine {

REGISTER_SCREEN(ShopTabView, ShopTabController);

void ShopTabController::OnTabInitialized() {
    const auto shop = GetFeature<ShopFeature>();
    Keep(shop->OnShopsUpdated.Subscribe([this] { OnShopsUpdated(); }));
    Keep(shop->OnSalesUpdated.Subscribe([this] { UpdateButton(); }));
    Keep(GetService<PaymentsService>()->OnPurchaseEnded.Subscribe([this] {
        if (_isOutdated) OnShopsUpdated();
    }));
    UpdateButton();
    View()->IsCovered = [guides = GetFeature<TooltipFeature>()] { return guides->IsTooltipPlaying(); };
    AddOwnWidget();
    // Beginners have the daub alert for free, so they can't open the tab that sells it.
    if (View()->Shop() == ShopType::Boosters)
        View()->ShopTabButton->SetEnabled(!GetFeature<TimedBoosterFeature>()->DaubAlert().HasFreeDaubAlert());
}

// Drops everything that may keep this tab in memory: `_onFilled`, which may hold the shop with all its tabs, and the
// banners.
void ShopTabController::OnDispose() {
    _onFilled = {};
    _banners.clear();
    _goods.clear();
}

template <class T>
std::shared_ptr<T> ShopTabController::AddWidget() {
    auto widget = Create<T>();
    if constexpr (requires { widget->PurchaseAnimationContainer; })
        widget->PurchaseAnimationContainer = &View()->GetObject();
    widget->Initialize(WhileAlive([this, widget](const Result<>& result) {
        // Place the tab's own widget after all banners.
        if (result.Success() && widget->GetView()) View()->AddWidget(widget->GetView()->GetObject(), _banners.size());
    }));
    return widget;
}

void ShopTabController::AddOwnWidget() {
    switch (View()->Shop()) {
        case ShopType::Powerups: _ownWidget = AddWidget<ShopPowerupsInventoryController>(); break;
        case ShopType::Boosters: _ownWidget = AddWidget<ShopBoostersInventoryController>(); break;
        case ShopType::Chests: {
            if (!GetFeature<ChestFeature>()->Album.TimedClaimCooldown()) break;
            const auto chest = AddWidget<ShopMysteryChestController>();
            chest->OnLastTaken = [view = View()](const stage::Object& widget) {
                if (view) view->RemoveWidget(widget);
            };
            _ownWidget = chest;
            break;
        }
        default: break;
    }
}

std::shared_ptr<const ShopModel> ShopTabController::Model() const {
    const ShopType type = View()->Shop();
    if (type == ShopType::Chests && GetFeature<ChestFeature>()->Album.IsLocked()) return nullptr;
    return GetFeature<ShopFeature>()->TryGetShopModel(type);
}

void ShopTabController::UpdateShop(ResultCallback onComplete) {
    // Remove the old content: the tab may already be filled, if new offers arrived while the shop was opening.
    CleanUp();
    _onFilled = std::move(onComplete);
    _isOutdated = false;
    UpdateButton();
    const auto shop = Model();
    _partsToLoad = std::make_shared<int>(0);
    // Count this function as a part of the tab, too. Otherwise, if the first part loads immediately, the tab would
    // count as filled before the other parts have begun to load.
    const auto end = BeginPart();
    if (shop) {
        AddBanners(*shop);
        AddPacks(shop, 0, BeginPart());
    }
    end();
}

std::function<void()> ShopTabController::BeginPart() {
    ++*_partsToLoad;
    return [this, self = shared_from_this(), left = _partsToLoad] {
        if (--*left > 0 || left != _partsToLoad) return;
        if (const auto onFilled = std::exchange(_onFilled, {})) onFilled({});
    };
}

void ShopTabController::AddBanners(const ShopModel& shop) {
    for (const auto& offer : GetFeature<ShopFeature>()->GetShopInboxMessages(View()->Shop(), true, true)) {
        if (offer->assetName.empty()) {
            Debugger::Log("Shop inbox sale " + offer->hri + " has an empty sale assetName");
            continue;
        }
        const auto banner = Create<ShopInboxSaleBannerController>();
        banner->Init(offer, WhileAlive([this, place = banner.get()] {
            RemoveBanner(*place);
            GetFeature<ShopFeature>()->RefreshSaleRibbons();
        }));
        if (View()->Shop() == ShopType::Powerups)
            banner->Destination = &View()->ShopTabButton->GetObject().GetTransform();
        AddBanner(banner);
    }
    const auto time = GetService<ServerTimeService>();
    for (const auto& sale : shop.Sales) {
        if (sale->assetname().empty()) Debugger::Log("Shop sale " + sale->hri() + " has an empty AssetName");
        if (sale->assetname().empty() ||
            !time->IsTimeSpanCurrentlyActive(sale->timerange().startsat(), sale->timerange().endsat()))
            continue;
        const auto banner = Create<ShopSaleBannerController>();
        banner->Init(*sale);
        AddBanner(banner);
    }
}

void ShopTabController::AddBanner(const std::shared_ptr<ViewControllerBase>& banner) {
    _goods.push_back(banner);
    _banners.push_back(banner);
    banner->Initialize(WhileAlive([this, banner, end = BeginPart()](const Result<>& result) {
        if (result.Failed()) Debugger::Log("[Controller][Shop] An error occured while loading shop sales ");
        else if (banner->GetView()) {
            // Keep the banners in order, whichever is loaded first.
            const auto place = std::ranges::count_if(_banners.begin(), std::ranges::find(_banners, banner),
                [](const auto& earlier) { return earlier->GetView() != nullptr; });
            View()->AddWidget(banner->GetView()->GetObject(), static_cast<std::size_t>(place));
        }
        end();
    }));
}

// Removes the banner of an offer that is over. If there are other offers from the inbox, fills the whole tab again, to
// update their banners.
void ShopTabController::RemoveBanner(const ViewControllerBase& banner) {
    const auto isThisBanner = [&](const auto& part) { return part.get() == &banner; };
    const auto found = std::ranges::find_if(_banners, isThisBanner);
    const bool isForSale = !GetFeature<ShopFeature>()->GetShopInboxMessages(View()->Shop(), true, true).empty();
    if (found == _banners.end() || isForSale) return OnShopsUpdated();
    const auto leaving = *found;
    if (leaving->GetView()) View()->RemoveWidget(leaving->GetView()->GetObject());
    std::erase_if(_banners, isThisBanner);
    std::erase_if(_goods, isThisBanner);
    leaving->Dispose();
    UpdateButton();
}

std::shared_ptr<CurrencyShopPackController> ShopTabController::MakePack(const std::shared_ptr<const PackModel>& pack) {
    switch (View()->Shop()) {
        case ShopType::Powerups: {
            const auto card = Create<PowerupShopPackController>(pack);
            card->PowerupsInventory = std::static_pointer_cast<ShopPowerupsInventoryController>(_ownWidget);
            return card;
        }
        case ShopType::Boosters: {
            const auto card = Create<BoosterShopPackController>(pack);
            card->BoostersInventory = std::static_pointer_cast<ShopBoostersInventoryController>(_ownWidget);
            return card;
        }
        case ShopType::Chests: return Create<ChestShopPackController>(pack);
        default: break;
    }
    if (pack->TryGetBonusPackage()) return Create<CurrencyBonusShopPackController>(pack);
    return Create<CurrencyShopPackController>(pack);
}

// Adds the packs one after the other. Each takes a frame, which is too short for the player to notice.
void ShopTabController::AddPacks(
    const std::shared_ptr<const ShopModel>& shop, std::size_t next, std::function<void()> end) {
    if (next == shop->Packs.size()) return end();
    const auto card = MakePack(shop->Packs[next]);
    _goods.push_back(card);
    card->Initialize(
        WhileAlive([this, card, shop, next, end = std::move(end), run = _partsToLoad](const Result<>& result) {
            // Stop if the tab is being filled again.
            if (run != _partsToLoad) return;
            // If a pack can't be loaded, go on with the others.
            if (result.Success() && card->GetView()) View()->AddGoods(card->GetView()->GetObject());
            AddPacks(shop, next + 1, end);
        }));
}

void ShopTabController::OnShopsUpdated() {
    // Don't replace a pack while the player is paying for it: the pack has to show the result of the purchase.
    _isOutdated = GetService<PaymentsService>()->IsBuying();
    if (_isOutdated) return;
    const stage::Vector2 place = View()->Place();
    UpdateShop([this, place, onFilled = std::move(_onFilled)](const Result<>& result) {
        View()->ReturnTo(place);
        if (onFilled) onFilled(result);
    });
}

void ShopTabController::CleanUp() {
    for (const auto& banner : std::exchange(_banners, {}))
        if (banner->GetView()) View()->RemoveWidget(banner->GetView()->GetObject());
    for (const auto& part : std::exchange(_goods, {})) part->Dispose();
}

void ShopTabController::UpdateButton() {
    View()->ShopTabButton->GetObject().SetActive(Model() != nullptr);
    const auto shop = GetFeature<ShopFeature>();
    const ShopType type = View()->Shop();
    View()->ShopTabButton->UpdateRibbonsDisplayState(shop->HasSale(type), shop->HasFreeClaim(type));
}

void ShopTabController::ShowTab() {
    BaseTabController::ShowTab();
    if (View()->CanScroll()) GetFeature<ShopFeature>()->ShowScrollTooltip();
    GetFeature<ShopFeature>()->EmitAnalytics(View()->Shop());
    if (View()->Shop() != ShopType::Chests) return;
    // Only show the tip while a free chest is ready: the tip tells the player to take that chest.
    const auto freeAt = GetFeature<ChestFeature>()->Album.TimedClaimCooldown();
    const bool isFree = freeAt && GetService<ServerTimeService>()->TimeLeft(*freeAt) <= stage::Ticks::zero();
    GetFeature<TooltipFeature>()->ShowTooltip({.TooltipId = "gc_shop_chests", .GameState = StateId::Lobby}, isFree);
}

}  // namespace Engine
