// Stores what the game needs to finish each open purchase, perhaps in a later session.
#pragma once

#include <optional>
#include <string>

#include "framework/core/engine_serializer.h"

namespace stage {
class Stage;
}

namespace Foundation {

// Use stage::Get<PayloadStorage>(). Each change is saved immediately. Payloads contain receipts, so they are kept in
// the protected storage, like credentials.
class PayloadStorage {
public:
    explicit PayloadStorage(stage::Stage& stage);

    // Returns a copy, so that the caller can change the storage while looping over it.
    SerializableDictionary<std::string, std::string> Payloads() const { return _payloads; }
    std::optional<std::string> GetPayload(const std::string& productId) const;
    void SavePayload(const std::string& productId, std::string payload);
    void DeletePayload(const std::string& productId);

private:
    void Save() const;

    SerializableDictionary<std::string, std::string> _payloads;
};

}  // namespace Foundation
