// The shop: what the server sells to this player today, and the way in.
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
#include "framework/core/questions.h"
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
}  // namespace pellavo
namespace stage {
class Component;
}

namespace Engine {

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

    // Steps of every start.
    void AddProductInfo();
    void RequestShopUpdate(ResultCallback onComplete = {});
    void FetchCashbackModifier();

    // Nothing for a shop that the server does not have.
    std::shared_ptr<const ShopModel> TryGetShopModel(ShopType type) const;

    // Opens on another tab when there is nothing of this kind.
    void ShowShopPopup(ShopType type, const ResultCallback& onComplete = {});
    // By a word in the key: "coins", "power-ups", …
    void ShowShopPopupActionButton(const std::string& key, const ResultCallback& onComplete);
    static ShopType ShopByKey(std::string_view key);

    bool HasSale(ShopType type) const;
    bool HasFreeClaim(ShopType type) const;
    // What came by mail for this shop: something to buy, something free, or both.
    std::vector<std::shared_ptr<MailMessage>> GetShopInboxMessages(
        ShopType type, bool includeSales, bool includeFreeClaims) const;
    void RefreshSaleRibbons() { OnSalesUpdated.Raise(); }

    // Where to get what was missing. The open shop sets it.
    std::function<void(ShopType)> OutOfMoneyErrorHandler;
    void HandleOutOfMoney(ShopType type);
    void TrackOpenShopPopup() { ++_openShopPopups; }
    void UntrackOpenShopPopup() { _openShopPopups = std::max(_openShopPopups - 1, 0); }
    bool IsShopPopupOpen() const { return _openShopPopups > 0; }
    // Or on the screen where he has pressed last to buy something.
    bool IsAtCounter() const { return IsShopPopupOpen() || _counter; }

    // "$4.99". Empty for what is not sold.
    std::string GetPrice(const std::string& shopPackHri) const;
    // Nothing for what costs real money.
    const pellavo::Items* GetShopPackPriceItems(const std::string& shopPackHri) const;

    // Whether the player's vouchers are good for it.
    bool CanVouchersPay(const IShopPack& pack) const;
    // Asks him then whether they shall. He may take his time: the screen that sold it need not be there any more, but
    // the pack must, until `onPurchase` was called or thrown away. Successful or not, it hears how it ended. Then a
    // parcel brings what was bought, unless `onPurchase` has taken it to show it itself.
    void Buy(const IShopPack& pack, stage::Ref<stage::Component> screen,
        std::function<void(PurchaseResult& result)> onPurchase, PurchasePlace place);

    // Hands over what was paid for and never delivered.
    void TryToRestorePurchasing();
    // A delivery that nobody waits for any more: it came late, or by mail.
    void ConsumePurchase(const PurchaseResult& result);

    // Nothing until it was fetched.
    const pellavo::CashbackModifierGetResponse* CashbackModifier() const { return _cashbackModifier.get(); }

    // Once in a run: a shelf may be longer than the screen.
    void ShowScrollTooltip();
    void EmitAnalytics(ShopType type) const;
    const std::string& ConfigPopupAssetName() const { return _configPopupAssetName; }

private:
    void Initialize() override;
    void OnDispose() override;
    void OnShops(const pellavo::ShopGetResponse& answer);
    void Unpack(const PurchaseResult& result, bool isScreenThere) const;
    void NameBundles() const;
    void ScheduleUpdate(std::int64_t nextUpdateTimestamp);

    stage::OrderedMap<ShopType, std::shared_ptr<const ShopModel>> _shops;
    std::string _configPopupAssetName;
    std::shared_ptr<const pellavo::CashbackModifierGetResponse> _cashbackModifier;
    int _openShopPopups = 0;
    stage::Ref<stage::Component> _counter;
    bool _isScrollTooltipShown = false;
    bool _isRestoring = false;
    TimerPtr _nextUpdate;
    Questions _questions, _cashbackQuestions;
};

}  // namespace Engine
