#include "framework/platform/store/payload_storage.h"

#include <algorithm>

#include "framework/logs/debugger.h"
#include "stage/core/json.h"
#include "stage/core/stage.h"
#include "stage/system/protected_storage.h"

namespace Foundation {

namespace {

constexpr const char* Key = "IAPPayloadStorage";

struct StoredPayloads {
    std::vector<std::string> keys, values;
    STAGE_DESCRIBE(StoredPayloads, (), keys, values)
};

}  // namespace

PayloadStorage::PayloadStorage(stage::Stage& stage) {
    const std::string text = stage.Get<stage::ProtectedStorage>().LoadOrMove(Key);
    StoredPayloads stored;
    if (!text.empty() && (!stage::FromJsonText(text, stored) || stored.keys.size() != stored.values.size())) {
        Debugger::LogError("[Service][IAP] the stored payloads are damaged");
        return;
    }
    for (std::size_t i = 0; i < stored.keys.size(); ++i) _payloads.emplace_back(stored.keys[i], stored.values[i]);
}

std::optional<std::string> PayloadStorage::GetPayload(const std::string& productId) const {
    const auto found = std::ranges::find(_payloads, productId, &std::pair<std::string, std::string>::first);
    return found == _payloads.end() ? std::nullopt : std::optional(found->second);
}

void PayloadStorage::SavePayload(const std::string& productId, std::string payload) {
    const auto found = std::ranges::find(_payloads, productId, &std::pair<std::string, std::string>::first);
    if (found != _payloads.end()) found->second = std::move(payload);
    else _payloads.emplace_back(productId, std::move(payload));
    Save();
}

void PayloadStorage::DeletePayload(const std::string& productId) {
    if (std::erase_if(_payloads, [&](const auto& payload) { return payload.first == productId; }) > 0) Save();
}

void PayloadStorage::Save() const {
    StoredPayloads stored;
    for (const auto& [productId, payload] : _payloads) {
        stored.keys.push_back(productId);
        stored.values.push_back(payload);
    }
    if (!stage::Get<stage::ProtectedStorage>().Save(Key, stage::ToJsonText(stored)))
        Debugger::LogError("[Service][IAP] the payloads could not be stored");
}

}  // namespace Foundation
