// Whatever is bought goes through here, however it is paid. Screens have a "shop/PurchaseButton", which calls it.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "framework/core/base_service.h"
#include "framework/engine.h"
#include "game/shop/payments/payment_page.h"
#include "game/shop/payments/purchase_result.h"
#include "stage/assets/template.h"

namespace Foundation {
class EnginePurchasingIAPProvider;
class PurchaseResult;
struct ProductInfo;
}  // namespace Foundation

namespace Engine {

class GameContentShopPack;
class Purchaser;
struct PurchaseOrder;
enum class PurchaseEnding;

class PaymentConfig final : public BaseServiceConfig {
public:
    std::string PurchaseNotAllowedPopupAssetName = "PurchaseNotAllowedPopup";
    std::string PurchaseFailedPopupAssetName = "PurchaseFailedPopup";
    // Keeps presses away while somebody pays.
    std::shared_ptr<const stage::Template> Cover;
    STAGE_DESCRIBE(
        PaymentConfig, (BaseServiceConfig), PurchaseNotAllowedPopupAssetName, PurchaseFailedPopupAssetName, Cover)
};

// Where something stood that is bought. All may be empty.
struct PurchasePlace {
    std::string ShopId, Signature;
    // Of the letter that offered it.
    std::string MessageId;
};

class PaymentsService final : public BaseService<PaymentConfig> {
public:
    using PurchaseCallback = std::function<void(const PurchaseResult& result)>;

    // Also without settings: what was paid for must come.
    bool IsEnabled() const override { return true; }

    // Successful ones, after whoever asked for them.
    stage::Event<const PurchaseResult&> OnPurchaseCompleted;
    // Any that somebody waited for, when all is done.
    stage::Event<> OnPurchaseEnded;
    // Something in the game's own currency was too dear.
    stage::Event<ShopType> OnOutOfMoney;
    // Something that was paid for on another day has come. RestoreAll hands it over.
    stage::Event<> OnPurchaseRestored;

    PurchaseProvider GetPayProvider() const;
    // A platform's store wants to know beforehand what is sold.
    bool IsProductInfoRequired() const;
    void Init(std::vector<ProductInfo> products);
    bool IsInit() const;
    // Somebody pays right now.
    bool IsBuying() const;

    // The callback runs once, whatever happens. The result carries the reward.
    void Purchase(const IShopPack& pack, PurchaseCallback onPurchase, PurchasePlace place = {});
    // Paid from the player's vouchers.
    void VoucherPurchase(const IShopPack& pack, PurchaseCallback onPurchase, PurchasePlace place = {});

    // Hands over what was paid for and never came. The callback runs for each.
    void RestoreAll(const PurchaseCallback& onPurchase);
    // Of a delivery that nobody waited for: what is left to do after every purchase.
    void Consume(const PurchaseResult& result, const GameContentShopPack* pack);

    // The web page around the game. For tests.
    PaymentPage Page = WithoutPaymentPage;

private:
    using PurchaserPtr = std::shared_ptr<Purchaser>;

    void Initialize() override;
    void OnDispose() override;

    void Buy(const IShopPack& pack, PurchaseCallback onPurchase, PurchasePlace place, bool isVoucher);
    PurchaserPtr Begin(PurchaseOrder order, PurchaseProvider provider, bool isCovered, PurchaseCallback onPurchase);
    void OnEnded(const Purchaser& purchase, PurchaseEnding ending, const PurchaseResult& result,
        const PurchaseCallback& onPurchase);
    void Complete(const PurchaseResult& result, const std::string& price);
    void BeginAnew();
    // Nobody waits for news of what is from before: it doesn't come over his cards.
    void ShowFailure(const std::string& title, const std::string& message, bool hasOptionalButton = false,
        bool isFromBefore = false);

    void Pay(const PurchaserPtr& purchase);
    void PayInStore(const PurchaserPtr& purchase);
    void AwaitStore(double seconds, bool isBack = false);
    void PayOnPage(const PurchaserPtr& purchase, const std::string& requestId);
    void PayOnCanvas(const PurchaserPtr& purchase, const std::string& requestId);
    // The server hears what the social network has taken, again and again until it answers.
    void TellOfPayments();
    // `purchase` is nothing when nobody waits for it any more.
    void OnPaymentTold(
        const std::string& cri, const std::string& letter, const PurchaserPtr& purchase, const Result<>& answer);

    // The store's half. Nothing where there is none.
    EnginePurchasingIAPProvider* Store() const;
    bool IsSoldInStore(const std::string& productId) const;
    void OnPaidInStore(const Foundation::PurchaseResult& paid);
    void OnStoreFailed(const Foundation::PurchaseResult& paid);
    void OnRestoredInStore(const Foundation::PurchaseResult& paid);
    // What it was for, by its record or, where that is lost, by the product.
    std::optional<PurchaseOrder> FindOrder(const Foundation::PurchaseResult& paid) const;
    // Somebody else who plays on this device has paid for it, and may come back.
    bool IsOfAnother(const Foundation::PurchaseResult& paid) const;
    // Ends one of the same product, before the store hands over what isn't his.
    void LeaveToPayer(Purchaser& purchase);

    // The one ear for deliveries.
    void OnDelivery(const Result<pellavo::ShopPurchaseConsume>& push);
    PurchaserPtr FindPurchase(const pellavo::ShopPurchaseConsume& push) const;

    std::vector<std::string> _products;
    std::vector<PurchaserPtr> _purchases;
    // The one that the store is asked to take money for.
    PurchaserPtr _inStore;
    // The popup that told of the last failure. What was paid for may come while he reads it.
    int _failure = 0;
    TimerPtr _nextTelling;
    // Paid on another day, for the next RestoreAll that the payer sees.
    std::vector<std::shared_ptr<const Foundation::PurchaseResult>> _restored;
};

}  // namespace Engine
