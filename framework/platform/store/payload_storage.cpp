/*
 * Keeps the payloads of open purchases in memory, keyed by product id, and writes the whole
 * dictionary as JSON to the protected storage after each change. The constructor reads it back in
 * a later session.
 */
#include "framework/platform/store/payload_storage.h"

#include "framework/logs/debugger.h"
#include "stage/core/stage.h"
#include "stage/system/protected_storage.h"

namespace Foundation {

namespace {

constexpr const char* PayloadsKey = "IAPPayloadStorage";

}  // namespace

PayloadStorage::PayloadStorage(stage::Stage& stage) {
    const std::string text = stage.Get<stage::ProtectedStorage>().LoadOrMove(PayloadsKey);
    if (text.empty() || stage::FromJsonText(text, _payloads)) return;
    Debugger::LogError("[Service][IAP] the saved data of unfinished purchases is damaged and is ignored");
    // Drops entries that may have been read before the parser met the damage.
    _payloads.Clear();
}

std::optional<std::string> PayloadStorage::GetPayload(const std::string& productId) const {
    const std::string* payload = _payloads.Find(productId);
    return payload ? std::optional(*payload) : std::nullopt;
}

void PayloadStorage::SavePayload(const std::string& productId, std::string payload) {
    // There is one payload per product, so this replaces an earlier one.
    // EnginePurchasingIAPProvider reads the old payload first, to restore it if the new purchase
    // fails.
    _payloads[productId] = std::move(payload);
    Save();
}

void PayloadStorage::DeletePayload(const std::string& productId) {
    if (_payloads.Remove(productId)) Save();
}

void PayloadStorage::Save() const {
    if (!stage::Get<stage::ProtectedStorage>().Save(PayloadsKey, stage::ToJsonText(_payloads)))
        Debugger::LogError("[Service][IAP] the data of unfinished purchases could not be saved");
}

}  // namespace Foundation
