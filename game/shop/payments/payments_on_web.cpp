// Web builds: card payments on the page around the game, and the social network's own.
#include <google/protobuf/util/json_util.h>

#include "framework/logs/debugger.h"
#include "framework/platform/facebook_service.h"
#include "framework/platform/partners/facebook_sdk.h"
#include "framework/platform/store/payload_storage.h"
#include "game/inbox/inbox_feature.h"
#include "game/player/user_state_feature.h"
#include "game/session/login_feature.h"
#include "game/session/server_service.h"
#include "game/shop/payments/payments_service.h"
#include "game/shop/payments/purchaser.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "protocol/cmdFacebookCompletePurchase.pb.h"
#include "stage/core/stage.h"

namespace Engine {

// Settles the purchase by the one number that the page sends back. Code 0 means paid, and so do
// 202 and 203, where just the bill is missing; 201 means that the page was closed. So 203 goes on
// to AwaitDelivery, while 205 ends the purchase as NotPaid.
void PaymentsService::PayOnPage(const PurchaserPtr& purchase, const std::string& requestId) {
    const std::string& bill = purchase->Order().BundleName;
    // The receipt goes there.
    const std::string& email = GetFeature<UserStateFeature>()->UserStateBefore().base_info().email();
    // The default WithoutPaymentPage answers with 0 inside this very call, before PayOnPage
    // returns. The lambda copies the bill, though it is a reference here, and shares the purchase,
    // so both last until a real page answers.
    Page(requestId, GetService<ServerService>()->JWT(), bill, email,
        WhileAlive([this, purchase, requestId, bill](int code) {
            Debugger::Log("[Service][Payment] OnPayCallbackReceived error " + std::to_string(code));
            const bool isClosed = code == static_cast<int>(BtErrorCode::ClosedByUser);
            const bool isPaid = code == 0 || IsPaidWithoutBill(code);
            if (isClosed) Debugger::Log("[Service][Payment] Brain tree purchase closed");
            else if (code != 0)
                Debugger::LogError(isPaid ? "[Service][Payment] Brain tree purchase failed to send email"
                                          : "[Service][Payment] Brain tree purchase failed",
                    std::to_string(code) + ", " + requestId + " " + bill);
            // A code with words of its own gets them, even a paid one whose bill failed. The
            // general text is for unpaid codes without words, for instance a number that
            // BtErrorCode doesn't list.
            if (const PaymentProblem* const problem = FindPaymentProblem(code))
                ShowFailure(problem->Title, problem->Message, problem->HasOptionalButton);
            else if (!isPaid && !isClosed)
                ShowFailure("Not paid", "The payment did not go through. You have not been charged. Please try again.");
            // The delivery may have come before the page was closed.
            isPaid ? purchase->AwaitDelivery() : purchase->End(PurchaseEnding::NotPaid);
        }));
}

namespace {

// What the network says about the payment, for the server. Nothing when it says too little.
std::optional<pellavo::FacebookCompletePurchaseRequest> ReadPayment(
    const FacebookAnswer& answer, const std::string& requestId) {
    // The table below points into this request, so writing through a field fills the message
    // itself.
    pellavo::FacebookCompletePurchaseRequest request;
    const std::pair<const char*, std::string*> fields[] = {{"payment_id", request.mutable_payment_id()},
        {"amount", request.mutable_amount()}, {"currency", request.mutable_currency()},
        {"quantity", request.mutable_quantity()}, {"request_id", request.mutable_request_id()},
        {"status", request.mutable_status()}, {"signed_request", request.mutable_signed_request()}};
    bool isComplete = true;
    for (const auto& [name, field] : fields) {
        const auto found = answer.Payment.find(name);
        if (found != answer.Payment.end()) *field = found->second;
        // The pointer tells which field it is: quantity and status may be empty, the other five
        // may not. The loop goes on after a gap, so the log names each missing field and not just
        // the first.
        const bool isNeeded = field != request.mutable_quantity() && field != request.mutable_status();
        if (!field->empty() || !isNeeded) continue;
        Debugger::LogError("[Service][Payments] Missing " + std::string(name));
        isComplete = false;
    }
    if (isComplete && request.request_id() != requestId)
        Debugger::LogError("[Service][Payments] request_id mismatch", request.request_id() + " != " + requestId);
    return isComplete ? std::optional(request) : std::nullopt;
}

}  // namespace

// Lets the social network take the money, then tells the server. A cancelled payment ends without
// a message, an error ends with one, and a payment waits for its delivery once the server has
// accepted it.
void PaymentsService::PayOnCanvas(const PurchaserPtr& purchase, const std::string& requestId) {
    // By then he has paid.
    const auto fail = [purchase](const std::string& message) {
        purchase->Report().PrintError(message);
        purchase->End(PurchaseEnding::Refused);
    };
    GetService<FacebookService>()->Purchase(purchase->Order().ProductId, requestId,
        WhileAlive([this, purchase, requestId, fail](const FacebookAnswer& paid) {
            if (paid.Cancelled) return purchase->End(PurchaseEnding::NotPaid);
            if (!paid.Error.empty()) {
                purchase->Report().PrintError("Facebook Purchase failed");
                purchase->End(PurchaseEnding::NotPaid);
                return ShowFailure("Not paid", "The payment did not go through. Please try again.");
            }
            const auto request = ReadPayment(paid, requestId);
            if (!request) return fail("Facebook TryParseFacebookPayResult failed");
            // Where the line has broken, or the game ends, it is told in the next lobby.
            PurchaseIntent record = purchase->Intent();
            // The receipt is the whole request as JSON, so that TellOfEarlierPayments can rebuild
            // it and send the same again.
            google::protobuf::util::MessageToJsonString(*request, &record.Receipt);
            // Save before telling: the answer deletes the payload by the same cri, and a record
            // written after that would be told again although it is settled.
            stage::Get<PayloadStorage>().SavePayload(purchase->Cri(), stage::ToJsonText(record));
            TellOfPayment(purchase->Cri(), *request, [purchase, fail](std::optional<bool> isAccepted) {
                if (!isAccepted) return purchase->End(PurchaseEnding::Unknown);
                *isAccepted ? purchase->AwaitDelivery() : fail("Facebook CompletePurchase failed");
            });
        }));
}

// Gives onAnswer true when the server took the payment, false when it refused, and nothing while
// the question is open.
void PaymentsService::TellOfPayment(const std::string& cri, const pellavo::FacebookCompletePurchaseRequest& request,
    std::function<void(std::optional<bool>)> onAnswer) {
    GetService<ServerService>()->Post<pellavo::FacebookCompletePurchaseResponse>(
        GetFeature<LoginFeature>()->EntryPoint() + "facebook/complete-purchase", request,
        WhileAlive([cri, onAnswer = std::move(onAnswer)](const auto& answer) {
            // Only a status is the server's word, and none that says that it can't hear him now.
            const int status = answer.ErrorCode();
            // A 404 is a refusal; a 401 or a 503 is not, and leaves the question open.
            const bool isRefused = status >= 400 && status < 500 && status != 401;
            // Leave before the record is deleted, or this payment could not be told again later.
            if (answer.Failed() && !isRefused) return onAnswer({});
            stage::Get<PayloadStorage>().DeletePayload(cri);
            onAnswer(!isRefused);
        }));
}

// Records of another account, and those that can't be read, are passed over and stay stored.
void PaymentsService::TellOfEarlierPayments() {
    const int userId = GetFeature<LoginFeature>()->UserId();
    const auto accounts = GetService<GuestLoginProvider>();
    for (const auto& [cri, payload] : stage::Get<PayloadStorage>().Payloads()) {
        PurchaseIntent record;
        pellavo::FacebookCompletePurchaseRequest request;
        // The order matters: FromJsonText fills the record that the next two tests read.
        if (!stage::FromJsonText(payload, record) || accounts->AccountOf(record.UserId) != userId ||
            !google::protobuf::util::JsonStringToMessage(record.Receipt, &request).ok())
            continue;
        TellOfPayment(cri, request, [this, letter = record.MessageId](std::optional<bool> isAccepted) {
            // An empty isAccepted equals neither true nor false, so an open question changes
            // nothing here.
            if (isAccepted == true) GetFeature<InboxFeature>()->PurchaseSale(letter);
            // The server may have delivered, and refuse to hear of it twice.
            if (isAccepted == false)
                ShowFailure("Your last purchase",
                    "If anything that you have paid for is missing, write to support: we will find your payment.",
                    true);
        });
    }
}

}  // namespace Engine
