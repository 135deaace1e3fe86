// A store that the practice server simulates. It takes no money.
#pragma once

#include <map>

#include "framework/platform/partners/practice_connection.h"
#include "framework/platform/partners/store_module.h"
#include "stage/core/event.h"

namespace Foundation {

class PracticeStoreModule final : public IStoreModule {
public:
    explicit PracticeStoreModule(std::string address) : _connection(std::move(address)) {}

    void Initialize(std::vector<ProductInfo> catalog, std::weak_ptr<IStoreListener> listener) override;
    void InitiatePurchase(const std::string& productId) override;
    void ConfirmPendingPurchase(const std::string& productId) override;

private:
    // Products by the ids of their transactions. An order counts as paid, and is kept until it is confirmed.
    using Orders = std::map<std::string, std::string>;

    static Orders Load();
    static void Store(const Orders& orders);
    void Deliver(const std::string& transactionId, const std::string& productId);
    void DeliverLater(const std::string& transactionId, const std::string& productId);

    PracticeConnection _connection;
    std::vector<ProductInfo> _catalog;
    std::weak_ptr<IStoreListener> _listener;
    // Orders whose receipt hasn't arrived, and the time at which these receipts are requested again.
    Orders _late;
    double _lateAt = 0;
    stage::Subscription _watch;
};

}  // namespace Foundation
