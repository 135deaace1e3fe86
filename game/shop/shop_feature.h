// The shop: what the server currently sells to this player, and how to open the shop or buy something.
//
//     GetFeature<ShopFeature>()->ShowShopPopup(ShopType::Coins);
#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/request_tracker.h"
#include "framework/core/result.h"
#include "framework/core/timer_service.h"
#include "framework/engine.h"
#include "game/catalogue/sellable.h"
#include "stage/core/event.h"
#include "stage/core/ordered_map.h"
#include "stage/core/ref.h"

namespace pellavo {
class CashbackModifierGetResponse;
class Items;
class ShopGetResponse;
class ShopGetResponse_Shop_Segment_SegmentItem;
}  // namespace pellavo
namespace stage {
class Component;
}

namespace Engine {

class GameContentShopPack;
class IShopPack;
class PurchaseResult;
struct MailMessage;
struct PurchasePlace;
struct ShopModel;

class ShopFeature final : public BaseFeature {
public:
    stage::Event<> OnShopsUpdated;
    stage::Event<> OnSalesUpdated;
    stage::Event<> OnCashBackUpdated;
    // Raised when new offers have arrived, before the shop reads them.
    stage::Event<> OnShopPreUpdated;
    // Raised for each offer that has arrived. Subscribers may remove sales that aren't valid for the player.
    stage::Event<pellavo::ShopGetResponse_Shop_Segment_SegmentItem&, const GameContentShopPack&> OnOfferReceived;

    // Tells the store which packs cost real money. Called after each sign-in, see game/shell/steps.cpp.
    void AddProductInfo();
    void RequestShopUpdate(ResultCallback onComplete = {});
    void FetchCashbackModifier();

    // Null if the server has no shop of this type.
    std::shared_ptr<const ShopModel> TryGetShopModel(ShopType type) const;

    // Opens the credits tab if there is no shop of this type.
    void ShowShopPopup(ShopType type, const ResultCallback& onComplete = {});
    // Called by action buttons. Closes the popup in front, and then opens the shop. The key contains a word for the
    // tab, such as "coins" or "power-ups".
    void ShowShopPopupActionButton(const std::string& key, const ResultCallback& onComplete);
    static ShopType ShopByKey(std::string_view key);

    bool HasSale(ShopType type) const;
    bool HasFreeClaim(ShopType type) const;
    // Returns the offers from the inbox that belong to this shop: those to buy, those that are free, or both.
    std::vector<std::shared_ptr<MailMessage>> GetShopInboxMessages(
        ShopType type, bool includeSales, bool includeFreeClaims) const;
    void RefreshSaleRibbons() { OnSalesUpdated.Raise(); }

    // Set while the shop is open: switches to the tab that sells what the player has run out of.
    std::function<void(ShopType)> OutOfMoneyErrorHandler;
    void HandleOutOfMoney(ShopType type);
    void TrackOpenShopPopup() { ++_openShopPopups; }
    void UntrackOpenShopPopup() { _openShopPopups = std::max(_openShopPopups - 1, 0); }
    bool IsShopPopupOpen() const { return _openShopPopups > 0; }
    // Whether the player may be about to buy something: the shop, or the screen where the last purchase was made, is
    // open.
    bool MayBeBuying() const { return IsShopPopupOpen() || _lastSellingScreen; }

    // Returns the price as shown to the player, such as "$4.99". Empty if the catalogue has no such pack.
    std::string GetPrice(const std::string& shopPackHri) const;
    // Returns the price in the game's own currencies. Null if the pack costs real money, or if the catalogue has no
    // such pack.
    const pellavo::Items* GetShopPackPriceItems(const std::string& shopPackHri) const;

    // Whether the pack costs real money and the player has enough vouchers to pay for it instead.
    bool CanVouchersPay(const IShopPack& pack) const;
    // Buys the pack. If vouchers can pay for it, a popup first asks whether to use them; closing that popup cancels the
    // purchase without a call to `onPurchase`. `screen` may disappear in the meantime, but `pack` must live until
    // `onPurchase` has been called or destroyed.
    // `onPurchase` is called after success and failure alike. A parcel then shows what was bought, unless `onPurchase`
    // has taken the reward to show it itself.
    void Buy(const IShopPack& pack, stage::Ref<stage::Component> screen,
        std::function<void(PurchaseResult& result)> onPurchase, PurchasePlace place);

    // Delivers what the player has paid for but never received.
    void TryToRestorePurchasing();

    // Null until it has been fetched.
    const pellavo::CashbackModifierGetResponse* CashbackModifier() const { return _cashbackModifier.get(); }

    // Tells the player that there are more packs than fit on the screen, once in each session.
    void ShowScrollTooltip();
    void EmitAnalytics(ShopType type) const;
    const std::string& ConfigPopupAssetName() const { return _configPopupAssetName; }

private:
    void Initialize() override;
    void OnDispose() override;
    void OnShops(const pellavo::ShopGetResponse& answer);
    void HandOver(const PurchaseResult& result, bool isScreenOpen) const;
    void ConsumePurchase(const PurchaseResult& result) const;
    void NameBundles() const;
    void ScheduleUpdate(std::int64_t nextUpdateTimestamp);

    stage::OrderedMap<ShopType, std::shared_ptr<const ShopModel>> _shops;
    std::string _configPopupAssetName;
    std::shared_ptr<const pellavo::CashbackModifierGetResponse> _cashbackModifier;
    int _openShopPopups = 0;
    stage::Ref<stage::Component> _lastSellingScreen;
    bool _isScrollTooltipShown = false;
    bool _isRestoring = false;
    TimerPtr _nextUpdate;
    RequestTracker _requestTracker, _cashbackQuestions;
};

}  // namespace Engine
