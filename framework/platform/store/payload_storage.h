// What the game recorded when it began a purchase, for each product. A purchase may end on another day.
#pragma once

#include <optional>
#include <string>

#include "framework/core/engine_serializer.h"

namespace stage {
class Stage;
}

namespace Foundation {

// One for all: stage::Get<PayloadStorage>(). Every change is on the disk at once. Payloads hold receipts, so they lie
// where credentials do.
class PayloadStorage {
public:
    explicit PayloadStorage(stage::Stage& stage);

    // A copy: whoever looks through it may change it.
    SerializableDictionary<std::string, std::string> Payloads() const { return _payloads; }
    std::optional<std::string> GetPayload(const std::string& productId) const;
    void SavePayload(const std::string& productId, std::string payload);
    void DeletePayload(const std::string& productId);

private:
    void Save() const;

    SerializableDictionary<std::string, std::string> _payloads;
};

}  // namespace Foundation
