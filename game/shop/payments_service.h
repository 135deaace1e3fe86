// Purchases for money. So far nothing is sold.
#pragma once

#include <string>

#include "framework/core/base_service.h"
#include "framework/engine.h"

namespace Engine {

class PaymentsService final : public BaseService<> {
public:
    // Something that was paid for on another day has come.
    stage::Event<> OnPurchaseRestored;

    // Where receipts of card payments go.
    void SetEmail(const std::string&) {}
};

}  // namespace Engine
