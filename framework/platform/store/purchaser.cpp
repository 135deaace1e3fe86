/*
 * Builds the result of a failed purchase and turns results into text for people to read.
 */
#include "framework/platform/store/purchaser.h"

#include "stage/system/format.h"

namespace Foundation {

PurchaseResult::PurchaseResult(
    StoreProduct product, PurchaseFailureReason failureReason, const std::string& message, int btError)
    : Product(std::move(product)), FailureReason(failureReason), BtError(btError) {
    // This is what makes the result a failure. The constructor that takes a payload never calls
    // it, so its results count as successful.
    SetFailure(message);
}

std::string PurchaseResult::ToString() const {
    std::string text = stage::Format("Purchase successful: {0}\n", Success());
    if (Failed()) text += stage::EnumName(FailureReason) + "\n";
    for (std::size_t i = 0; i < Messages().size(); ++i) text += stage::Format("{0}: {1}\n", i, Messages()[i]);
    return text;
}

}  // namespace Foundation
