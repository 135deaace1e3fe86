// One purchase on its way through the server: the question whether the player may buy, what he paid, and the delivery.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "framework/core/service_access.h"
#include "framework/core/timer_service.h"
#include "framework/engine.h"
#include "game/shop/payments/purchase_result.h"
#include "game/shop/payments/service_report.h"
#include "stage/core/disposable.h"

namespace Engine {

// What is bought. A copy: the offer may go while somebody pays.
struct PurchaseOrder {
    std::string PackId, PackHri, BundleName, Price;
    // The store's name for it. Empty for what is not paid there.
    std::string ProductId;
    // Where it stood, and the letter that offered it.
    std::string ShopId, Signature, MessageId;
    bool IsRealMoney = false;
    bool IsVoucher = false;
    // Paid in an earlier run of the game. Nobody sees it on its way, and it may take as long as it wants.
    bool IsFromBefore = false;
    // Sells what this costs.
    ShopType PricedIn = ShopType::None;
};

// Kept by the store's side from the payment until the server has delivered, so that another run can finish it.
struct PurchaseIntent {
    std::string ShopPackId, Signature, ShopId, ProductId, Receipt, MessageId;
    // Who began it, and when, in milliseconds since 1970. 0 in records of earlier versions.
    int UserId = 0;
    std::int64_t BegunAt = 0;
    STAGE_DESCRIBE(PurchaseIntent, (), ShopPackId, Signature, ShopId, ProductId, Receipt, MessageId, UserId, BegunAt)
};

enum class PurchaseEnding {
    NotPaid,    // he changed his mind, or the payment failed
    Refused,    // by the server
    Delivered,  // the result has the reward
    HadBefore,  // this payment had been delivered already
    Unknown,    // the server may have it or not
};

class Purchaser final : public stage::Disposable, public ServiceAccess<Purchaser> {
public:
    using EndCallback = std::function<void(const Purchaser&, PurchaseEnding ending, const PurchaseResult& result)>;

    Purchaser(
        std::shared_ptr<ServiceResolver> services, PurchaseOrder order, PurchaseProvider provider, EndCallback onEnd);

    const PurchaseOrder& Order() const { return _order; }
    // What another day's payment was for. It answers this purchase.
    void ReplaceOrder(PurchaseOrder order) { _order = std::move(order); }
    // By this the server's push finds its purchase.
    const std::string& Cri() const { return _cri; }
    ServiceReport& Report() { return _report; }
    PurchaseIntent Intent() const;
    // The server had not been heard at first, and may have delivered then.
    bool IsAskedAgain() const { return _isAskedAgain; }

    // `onAgreed` gets the server's number for the payment. `onRefused` hears whether this player may not buy at all.
    void RequestIntent(
        std::function<void(const std::string& requestId)> onAgreed, std::function<void(bool isNotAllowed)> onRefused);
    // Other trades wait until this purchase has ended: some of their answers name whole balances.
    void TakeTurn(std::function<void()> onTurn);
    // Hands in what was paid, or lets the server take the price. The delivery follows.
    void Validate(const std::string& receipt = {}, const std::string& transactionId = {});
    // After 15 seconds nobody waits for it any more.
    void AwaitDelivery();

    // Once; further calls do nothing.
    void End(PurchaseEnding ending, const PurchaseResult& result = PurchaseResult());

    const std::shared_ptr<ServiceResolver>& GetServiceResolver() const { return _services; }

private:
    void OnDispose() override;
    void OnSilence(const char* report);

    const std::shared_ptr<ServiceResolver> _services;
    PurchaseOrder _order;
    const PurchaseProvider _provider;
    EndCallback _onEnd;
    const std::string _cri;
    ServiceReport _report{"Payment"};
    std::shared_ptr<void> _turn;
    std::function<void()> _ask;
    bool _isPromised = false;
    bool _isAskedAgain = false;
    TimerPtr _patience;
};

}  // namespace Engine
