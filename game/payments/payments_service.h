// Every purchase goes through this service, however it is paid for. Screens don't call it directly: they use a
// PurchaseButton or ShopFeature::Buy, which also handle vouchers and the parcel.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "framework/core/base_service.h"
#include "framework/engine.h"
#include "game/payments/payment_page.h"
#include "game/payments/purchase_result.h"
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
    // Covers the screen while the player pays, and blocks all input.
    std::shared_ptr<const stage::Template> Cover;
    STAGE_DESCRIBE(
        PaymentConfig, (BaseServiceConfig), PurchaseNotAllowedPopupAssetName, PurchaseFailedPopupAssetName, Cover)
};

// Where the player found the pack. All fields may be empty.
struct PurchasePlace {
    std::string ShopId, Signature;
    // The letter that offered the pack.
    std::string MessageId;
};

class PaymentsService final : public BaseService<PaymentConfig> {
public:
    using PurchaseCallback = std::function<void(const PurchaseResult& result)>;

    // Enabled even without a configuration file: what was paid for must be delivered.
    bool IsEnabled() const override { return true; }

    // Raised for every successful purchase, after its own callback.
    stage::Event<const PurchaseResult&> OnPurchaseCompleted;
    // Raised at the very end of a purchase, successful or not. Not for deliveries that no purchase was waiting for.
    stage::Event<> OnPurchaseEnded;
    // Raised when the player has too little of a currency to pay for a pack. Passes the shop that sells this currency.
    stage::Event<ShopType> OnOutOfMoney;
    // Raised when the store has reported an earlier payment that was never delivered. RestoreAll delivers it.
    stage::Event<> OnPurchaseRestored;
    // Raised when the server has refused a purchase because the pack is no longer for sale.
    stage::Event<> OnNotForSale;
    // Raised before the player receives a delivery. Subscribers may still remove items from it.
    stage::Event<pellavo::ShopPurchaseConsume&> OnDelivered;
    // Raised for a delivery that no purchase is waiting for, for example because it arrived after the purchase had
    // ended.
    stage::Event<const PurchaseResult&> OnLateDelivery;

    PurchaseProvider GetPayProvider() const;
    // Whether this platform has an app store, which must know all products before it can sell any.
    bool IsProductInfoRequired() const;
    void Init(std::vector<ProductInfo> products);
    bool IsInit() const;
    // Whether the player is in the middle of a purchase.
    bool IsBuying() const;

    // Calls back once, after success or failure, unless the game restarts first. The result holds the reward.
    void Purchase(const IShopPack& pack, PurchaseCallback onPurchase, PurchasePlace place = {});
    void VoucherPurchase(const IShopPack& pack, PurchaseCallback onPurchase, PurchasePlace place = {});

    // Delivers what was paid for but never received. Calls back for each payment that the app store still holds, except
    // those of other players and of products that the catalogue doesn't know. Payments through the social network
    // arrive like any late delivery, without a callback.
    void RestoreAll(const PurchaseCallback& onPurchase);
    // Completes a delivery that no purchase was waiting for: confirms it to the store, and raises OnPurchaseCompleted.
    void Consume(const PurchaseResult& result, const GameContentShopPack* pack);

    // The web page that takes card payments. Tests replace it.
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
    void RestartGame();
    // `isFromBefore`: the purchase was made earlier, and the player isn't waiting for the result. The popup then
    // doesn't interrupt a round.
    void ShowFailure(const std::string& title, const std::string& message, bool hasOptionalButton = false,
        bool isFromBefore = false);

    void Pay(const PurchaserPtr& purchase);
    void PayInStore(const PurchaserPtr& purchase);
    void AwaitStore(double seconds, bool isPlayerBack = false);
    void PayOnPage(const PurchaserPtr& purchase, const std::string& requestId);
    void PayOnCanvas(const PurchaserPtr& purchase, const std::string& requestId);
    // Reports payments through the social network to the server, and repeats each report until the server has answered
    // it.
    void ReportPayments();
    // `purchase` is null if it has already ended, or was begun in an earlier session.
    void OnPaymentReported(
        const std::string& cri, const std::string& letter, const PurchaserPtr& purchase, const Result<>& answer);

    // Payments through the platform's app store. Store() is null if there is none.
    EnginePurchasingIAPProvider* Store() const;
    bool IsSoldInStore(const std::string& productId) const;
    void OnPaidInStore(const Foundation::PurchaseResult& paid);
    void OnStoreFailed(const Foundation::PurchaseResult& paid);
    void OnRestoredInStore(const Foundation::PurchaseResult& paid);
    // Finds out what was paid for, from the record saved with the payment or, if that is lost, from the product alone.
    std::optional<PurchaseOrder> FindOrder(const Foundation::PurchaseResult& paid) const;
    // Whether another player made this payment on this device in the last seven days. The payment is then kept for that
    // player.
    bool IsPaidByAnotherPlayer(const Foundation::PurchaseResult& paid) const;
    // Cancels a purchase because another player on this device has paid for the same product: the store would report
    // that payment instead of taking a new one.
    void CancelForOtherPayer(Purchaser& purchase);

    // Handles each delivery that the server sends, whether or not a purchase is waiting for it.
    void OnDelivery(const Result<pellavo::ShopPurchaseConsume>& push);
    PurchaserPtr FindPurchase(const pellavo::ShopPurchaseConsume& push) const;

    std::vector<std::string> _products;
    std::vector<PurchaserPtr> _purchases;
    // The purchase that the app store is taking money for. There is only one at a time.
    PurchaserPtr _storePurchase;
    // The ID of the last popup about a failed purchase. The popup closes if the payment succeeds after all.
    int _failurePopupId = 0;
    TimerPtr _nextReport;
    // Earlier payments that the store has reported. RestoreAll handles them, except those that are kept for another
    // player.
    std::vector<std::shared_ptr<const Foundation::PurchaseResult>> _restored;
};

}  // namespace Engine
