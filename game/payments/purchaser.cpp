/*
 * Carries one purchase from the server's permission to its delivery. Validate waits for its turn
 * among the trades, sends the request, and on acceptance starts a timer in AwaitDelivery. The
 * delivery itself arrives in PaymentsService, which finds the purchase by its ID and calls End.
 * Errors that leave the outcome open, and deliveries that don't come in time, meet in OnNoAnswer,
 * which either ends the purchase or schedules the same request again.
 */
#include "game/payments/purchaser.h"

#include "framework/core/feature_resolver.h"
#include "framework/core/socket_service.h"
#include "framework/net/proto_serializer.h"
#include "game/inventory/trade_feature.h"
#include "game/session/bingo_analytics.h"
#include "game/session/login_feature.h"
#include "game/session/server_time_service.h"
#include "protocol/cmdDataPurchaseIntent.pb.h"
#include "protocol/cmdDataShopPurchase.pb.h"
#include "stage/core/stage.h"
#include "stage/system/random.h"

namespace Engine {

namespace {

constexpr double DeliverySeconds = 15;

// HasServerRefused counts 3 and 26 as refusals, but not 1000: an answer that can't be read doesn't
// tell what the server did.
enum ErrorCode { CannotAfford = 3, NotAllowed = 26, Undecodable = 1000 };

// Whether the server has definitely refused. After any other error it may have carried out the command.
bool HasServerRefused(int errorCode) { return errorCode != 0 && errorCode != Undecodable && errorCode != NoAnswer; }

// Keeps receipts and signatures out of the log, which only gets their lengths.
void Redact(std::string& secret) { secret = std::to_string(secret.size()) + " characters"; }

// Takes the request by value, so that only the copy is redacted and the server still gets the real
// signature. A signature of 64 characters is logged as "64 characters".
std::string ForLog(pellavo::PurchaseIntentRequest request) {
    Redact(*request.mutable_meta()->mutable_signature());
    return LogText(request);
}

std::string ForLog(pellavo::ShopPurchaseRequest request) {
    Redact(*request.mutable_signature());
    Redact(*request.mutable_payload());
    return LogText(request);
}

}  // namespace

Purchaser::Purchaser(
    std::shared_ptr<ServiceResolver> services, PurchaseOrder order, PurchaseProvider provider, EndCallback onEnd)
    : _services(std::move(services)),
      _order(std::move(order)),
      _provider(provider),
      _onEnd(std::move(onEnd)),
      _cri(stage::Get<stage::Random>().NewGuid()) {}

PurchaseIntent Purchaser::Intent() const {
    // The values follow the order of the fields in PurchaseIntent, where Signature comes before
    // ShopId. Both are strings, so the compiler wouldn't notice a swap. The empty braces are the
    // receipt.
    return {_order.PackId, _order.Signature, _order.ShopId, _order.ProductId, {}, _order.MessageId,
        GetFeature<LoginFeature>()->UserId(), GetService<ServerTimeService>()->Timestamp()};
}

void Purchaser::RequestIntent(
    std::function<void(const std::string& requestId)> onAgreed, std::function<void(bool isNotAllowed)> onRefused) {
    GetService<BingoAnalyticsService>()->Emit(EventName::purchase_intent, EventCategory::completed,
        {{"cri", _cri}, {"shop_id", _order.ShopId}, {"shop_pack_id", _order.PackId}, {"shop_pack_hri", _order.PackHri},
            {"shop_name", _order.BundleName}});
    pellavo::PurchaseIntentRequest request;
    request.set_provider(stage::EnumName(_provider));
    request.set_cri(_cri);
    request.set_shoppackid(_order.PackId);
    request.set_pricetag(_order.ProductId);
    request.mutable_meta()->set_mailboxmessageid(_order.MessageId);
    request.mutable_meta()->set_signature(_order.Signature);
    _report.Add("GetServerIntentAsync intentRequest " + ForLog(request));
    GetSocketService()->Emit<pellavo::PurchaseIntentResponse>(request,
        WhileAlive([this, onAgreed = std::move(onAgreed), onRefused = std::move(onRefused)](const auto& answer) {
            _report.Add("GetServerIntentAsync IntentResponse " + answer.ToString());
            // Success without a request ID goes to onRefused too, since the payment can't be
            // started without one. Neither path ends the purchase here; that is left to the
            // callbacks.
            if (answer.Success() && !answer.Data().requestid().empty()) return onAgreed(answer.Data().requestid());
            _report.PrintError("Get intent failed");
            onRefused(answer.ErrorCode() == NotAllowed);
        }));
}

void Purchaser::TakeTurn(std::function<void()> onTurn) {
    // A purchase that already holds the turn goes straight on. If it queued again, it would wait
    // for itself.
    if (_turn) return onTurn();
    GetFeature<TradeFeature>()->RunLongTrade(
        WhileAlive([this, onTurn = std::move(onTurn)](const std::shared_ptr<void>& turn) {
            _turn = turn;
            onTurn();
        }));
}

void Purchaser::Validate(const std::string& receipt, const std::string& transactionId) {
    pellavo::ShopPurchaseRequest request;
    request.set_provider(stage::EnumName(_provider));
    request.set_cri(_cri);
    request.set_consumetransactionid(transactionId);
    request.set_shoppackid(_order.PackId);
    request.set_signature(_order.Signature);
    request.set_usevc(!_order.IsRealMoney);
    request.set_shopid(_order.ShopId);
    request.set_payload(receipt);
    request.set_mailboxmessageid(_order.MessageId);
    request.set_usevoucher(_order.IsVoucher);
    // The request is captured by value, so a repeat sends the same ID and receipt as the first
    // attempt.
    _sendRequest = [this, request] {
        _report.Add("Validate " + ForLog(request));
        GetSocketService()->Emit<pellavo::ShopPurchaseResponse>(request, WhileAlive([this](const auto& answer) {
            // If the server has already accepted an earlier request, don't hold back other trades again: the delivery
            // may take long, and the player may want to buy bingo cards.
            if (answer.Success() && std::exchange(_wasAccepted, true)) return AwaitDelivery();
            if (answer.Success()) return TakeTurn([this] { AwaitDelivery(); });
            _report.Add("ShopPurchaseResponse " + answer.ToString());
            // Must come before the general check, which would also treat code 3 as a refusal but
            // lose the shop that sells the missing currency.
            if (answer.ErrorCode() == CannotAfford)
                return End(PurchaseEnding::Refused, PurchaseResult(_order.PricedIn));
            if (!HasServerRefused(answer.ErrorCode())) return OnNoAnswer("ShopPurchaseResponse did not come");
            _report.PrintError("ShopPurchaseResponse failed");
            End(PurchaseEnding::Refused);
        }));
    };
    TakeTurn(_sendRequest);
}

void Purchaser::AwaitDelivery() {
    // The delivery may have ended the purchase already, and then no timer may start.
    if (IsDisposed()) return;
    if (_answerTimer) _answerTimer->StopTimer();
    _answerTimer = GetTimerService()->StartTimer(
        DeliverySeconds, WhileAlive([this] { OnNoAnswer("ShopPurchaseConsume did not come"); }), TimeMode::RealTime);
}

void Purchaser::OnNoAnswer(const char* report) {
    constexpr double SecondsBetweenRequests = 30;
    _report.PrintError(report);
    if (!_order.IsFromEarlierSession) return End(PurchaseEnding::Unknown);
    // This purchase continues in the background: ask the server again until it answers. Let other trades go ahead in
    // the meantime, because the player may be about to buy bingo cards.
    _turn.reset();
    // Sends without taking a turn first; the turn is taken again when the server first accepts. If
    // a delivery fails to come, the repeat goes out 15 + 30 = 45 seconds after the acceptance.
    const auto askAgain = [this] {
        _isAskedAgain = true;
        _sendRequest();
    };
    _answerTimer = GetTimerService()->StartTimer(SecondsBetweenRequests, WhileAlive(askAgain), TimeMode::RealTime);
}

void Purchaser::End(PurchaseEnding ending, const PurchaseResult& result) {
    if (IsDisposed()) return;
    // The callback removes this purchase from the list in PaymentsService, which may hold the last
    // other pointer to it.
    const auto self = shared_from_this();
    const EndCallback onEnd = std::move(_onEnd);
    // Disposing first releases the turn and stops the timer before the callback runs, and makes
    // any further call of End from there return at once.
    Dispose();
    onEnd(*this, ending, result);
}

void Purchaser::OnDispose() {
    _turn.reset();
    if (_answerTimer) _answerTimer->StopTimer();
}

}  // namespace Engine
