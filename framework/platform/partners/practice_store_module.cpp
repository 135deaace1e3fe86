/*
 * Simulates a store whose orders survive a restart. InitiatePurchase saves an order, Deliver
 * requests its receipt from the server, and the listener then processes the purchase. The order
 * stays in the preferences until ConfirmPendingPurchase removes it. Initialize must come first,
 * because it sets the catalog and the listener that the other methods need.
 */
#include "framework/platform/partners/practice_store_module.h"

#include <algorithm>

#include "stage/core/clock.h"
#include "stage/core/json.h"
#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/system/preferences.h"
#include "stage/system/random.h"

namespace Foundation {

using stage::Json;

namespace {

constexpr const char* OrdersKey = "practice_store_orders";
constexpr double SecondsBetweenLooks = 5;

}  // namespace

void PracticeStoreModule::Initialize(std::vector<ProductInfo> catalog, std::weak_ptr<IStoreListener> listener) {
    _catalog = std::move(catalog);
    _listener = std::move(listener);
    _connection.SendMessage("/store/open", Json::object(), [this](const Json& answer) {
        const auto told = _listener.lock();
        if (!told) return;
        if (answer.is_null())
            return told->OnInitializeFailed(
                InitializationFailureReason::PurchasingUnavailable, "the practice server did not answer");
        told->OnInitialized();
        // Orders left over from an earlier run are delivered again, after the listener has heard
        // that the store is ready.
        for (const auto& [transactionId, productId] : Load()) Deliver(transactionId, productId);
    });
}

void PracticeStoreModule::InitiatePurchase(const std::string& productId) {
    const auto listener = _listener.lock();
    if (!listener) return;
    const auto isIt = [&](const ProductInfo& product) { return product.ProductKey == productId; };
    if (std::none_of(_catalog.begin(), _catalog.end(), isIt))
        return listener->OnPurchaseFailed({.Id = productId}, PurchaseFailureReason::ProductUnavailable);
    Orders orders = Load();
    // A product has one open order at most. Buying it again reports a duplicate, but also delivers
    // the open order under its old transaction id, so an interrupted purchase can still finish.
    for (const auto& [transactionId, ordered] : orders) {
        if (ordered != productId) continue;
        listener->OnPurchaseFailed({.Id = productId}, PurchaseFailureReason::DuplicateTransaction);
        return Deliver(transactionId, productId);
    }
    const std::string transactionId = stage::Get<stage::Random>().NewGuid();
    orders.emplace(transactionId, productId);
    // Save the order before contacting the server. If the program ends in between, the next
    // Initialize finds it.
    Store(orders);
    Deliver(transactionId, productId);
}

void PracticeStoreModule::Deliver(const std::string& transactionId, const std::string& productId) {
    // This delivery replaces a planned retry, which would otherwise request the same receipt
    // again.
    _late.erase(transactionId);
    _connection.SendMessage("/store/receipt", {{"transaction", transactionId}, {"product", productId}},
        [this, product = StoreProduct{productId, transactionId, {}}](const Json& answer) {
            const auto listener = _listener.lock();
            if (!listener) return;
            if (!answer.is_string()) {
                // Request the receipt again later: the purchase may have been paid for.
                DeliverLater(product.TransactionId, product.Id);
                // This failure isn't final: the same transaction can still reach ProcessPurchase
                // after a retry.
                return listener->OnPurchaseFailed(product, PurchaseFailureReason::Unknown);
            }
            StoreProduct paid = product;
            paid.Receipt = answer.get<std::string>();
            // With any other result the order stays saved, until the listener confirms it or a
            // later start delivers it again.
            if (listener->ProcessPurchase(paid) == PurchaseProcessingResult::Complete) ConfirmPendingPurchase(paid.Id);
        });
}

void PracticeStoreModule::DeliverLater(const std::string& transactionId, const std::string& productId) {
    const auto& clock = stage::Get<stage::Clock>();
    _late.emplace(transactionId, productId);
    // All late orders share one time, and each failure moves it. After failures at 100 and 103
    // seconds, both are retried at 108.
    _lateAt = clock.RealTime() + SecondsBetweenLooks;
    // Assigning to _watch replaces the earlier subscription, so repeated failures don't add more
    // watchers.
    _watch = stage::Get<stage::Loop>().At(stage::Phase::Update).Subscribe([this, &clock] {
        if (_late.empty() || clock.RealTime() < _lateAt) return;
        // Empty _late before the loop, because Deliver erases from it, which would disturb a loop
        // over the member itself.
        for (const auto& [transaction, product] : std::exchange(_late, {})) Deliver(transaction, product);
    });
}

void PracticeStoreModule::ConfirmPendingPurchase(const std::string& productId) {
    Orders orders = Load();
    // Orders are matched by product, not by transaction, and are written back only if one was
    // removed.
    if (std::erase_if(orders, [&](const auto& order) { return order.second == productId; }) > 0) Store(orders);
}

PracticeStoreModule::Orders PracticeStoreModule::Load() {
    const std::string text = stage::Get<stage::Preferences>().GetString(OrdersKey);
    if (text.empty()) return {};
    try {
        return Json::parse(text).get<Orders>();
    } catch (...) {
        // Damaged text counts as no orders, so the store keeps working. The next call of Store
        // overwrites it.
        stage::LogCurrentException("the practice store's saved orders are damaged and are ignored");
        return {};
    }
}

void PracticeStoreModule::Store(const Orders& orders) {
    auto& preferences = stage::Get<stage::Preferences>();
    preferences.SetString(OrdersKey, stage::JsonText(orders));
    preferences.Save();
}

}  // namespace Foundation
