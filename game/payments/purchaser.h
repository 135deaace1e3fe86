// One purchase: asks the server whether the player may buy, reports the payment, and waits for the delivery.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "framework/core/service_access.h"
#include "framework/core/timer_service.h"
#include "framework/engine.h"
#include "game/payments/purchase_result.h"
#include "game/payments/service_report.h"
#include "stage/core/disposable.h"

namespace Engine {

// What the player is buying. This is a copy, because the offer may disappear during the payment.
struct PurchaseOrder {
    std::string PackId, PackHri, BundleName, Price;
    // The pack's ID in the app store or the social network. Empty if the pack isn't paid for there.
    std::string ProductId;
    // Where the player found the pack, see PurchasePlace.
    std::string ShopId, Signature, MessageId;
    bool IsRealMoney = false;
    bool IsVoucher = false;
    // Whether the player has paid earlier, perhaps in an earlier session. Such a purchase continues in the background
    // until the server answers.
    bool IsFromEarlierSession = false;
    // The shop that sells the currency needed for this pack. None for real money.
    ShopType PricedIn = ShopType::None;
};

// The record of a purchase, saved on the device so that a later session can finish the purchase.
struct PurchaseIntent {
    std::string ShopPackId, Signature, ShopId, ProductId, Receipt, MessageId;
    // The player who began the purchase, and when, as a Unix time in milliseconds. 0 in records of earlier versions.
    int UserId = 0;
    std::int64_t BegunAt = 0;
    STAGE_DESCRIBE(PurchaseIntent, (), ShopPackId, Signature, ShopId, ProductId, Receipt, MessageId, UserId, BegunAt)
};

enum class PurchaseEnding {
    NotPaid,    // the player cancelled, or the payment failed
    Refused,    // the server refused, or the player can't afford the pack
    Delivered,  // the result holds the reward
    HadBefore,  // the server had already delivered this payment
    Unknown,    // no answer: the server may or may not have carried it out
};

class Purchaser final : public stage::Disposable, public ServiceAccess<Purchaser> {
public:
    using EndCallback = std::function<void(const Purchaser&, PurchaseEnding ending, const PurchaseResult& result)>;

    Purchaser(
        std::shared_ptr<ServiceResolver> services, PurchaseOrder order, PurchaseProvider provider, EndCallback onEnd);

    const PurchaseOrder& Order() const { return _order; }
    // Called if the store reports an earlier payment instead of taking a new one. That payment may have been for
    // another offer.
    void ReplaceOrder(PurchaseOrder order) { _order = std::move(order); }
    // Identifies the purchase. The server repeats it in the delivery, but on the web it may send a different one.
    const std::string& Cri() const { return _cri; }
    ServiceReport& Report() { return _report; }
    PurchaseIntent Intent() const;
    // Whether the request was repeated because there was no answer or no delivery. The server may have delivered after
    // the first request.
    bool IsAskedAgain() const { return _isAskedAgain; }

    // Asks the server whether the player may buy this. `onAgreed` receives the server's ID for the payment.
    // `isNotAllowed` is true if the pack is not for sale to this player, and false after any other error.
    void RequestIntent(
        std::function<void(const std::string& requestId)> onAgreed, std::function<void(bool isNotAllowed)> onRefused);
    // Calls `onTurn` when no other trade is under way, and holds back other trades until this purchase ends or
    // continues in the background. Otherwise the client might add the delivery to a balance that already includes it.
    void TakeTurn(std::function<void()> onTurn);
    // Sends the server the app store's receipt, and waits for the delivery. Without a receipt, the server takes the
    // price from what the player owns.
    void Validate(const std::string& receipt = {}, const std::string& transactionId = {});
    // Waits 15 seconds for the delivery. After that the purchase ends as Unknown or, if it was made earlier, asks the
    // server again.
    void AwaitDelivery();

    // Ends the purchase. Only the first call has an effect.
    void End(PurchaseEnding ending, const PurchaseResult& result = PurchaseResult());

    const std::shared_ptr<ServiceResolver>& GetServiceResolver() const { return _services; }

private:
    void OnDispose() override;
    void OnNoAnswer(const char* report);

    const std::shared_ptr<ServiceResolver> _services;
    PurchaseOrder _order;
    const PurchaseProvider _provider;
    EndCallback _onEnd;
    const std::string _cri;
    ServiceReport _report{"Payment"};
    std::shared_ptr<void> _turn;
    std::function<void()> _sendRequest;
    bool _wasAccepted = false;
    bool _isAskedAgain = false;
    TimerPtr _answerTimer;
};

}  // namespace Engine
