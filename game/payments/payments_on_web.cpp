// Payments in web builds: by card, on the page that hosts the game, or through the social network.
#include <google/protobuf/util/json_util.h>

#include "framework/logs/debugger.h"
#include "framework/platform/facebook_service.h"
#include "framework/platform/partners/facebook_sdk.h"
#include "framework/platform/store/payload_storage.h"
#include "game/mail/inbox_feature.h"
#include "game/payments/payments_service.h"
#include "game/payments/purchaser.h"
#include "game/player/user_state_feature.h"
#include "game/session/login_feature.h"
#include "game/session/server_service.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "protocol/cmdFacebookCompletePurchase.pb.h"
#include "stage/core/stage.h"

namespace Engine {

// Ends in one of two ways: a paid purchase goes on waiting for the server's delivery, any other is
// ended as not paid. Nothing is saved on the device here, unlike in PayOnCanvas.
void PaymentsService::PayOnPage(const PurchaserPtr& purchase, const std::string& requestId) {
    const std::string& bundleName = purchase->Order().BundleName;
    const std::string& email = GetFeature<UserStateFeature>()->UserStateBefore().base_info().email();
    // `requestId` and `bundleName` are references here, but the lambda captures them by value and
    // so holds its own strings when the page answers later.
    Page(requestId, GetService<ServerService>()->JWT(), bundleName, email,
        WhileAlive([this, purchase, requestId, bundleName](int code) {
            Debugger::Log("[Service][Payment] OnPayCallbackReceived error " + std::to_string(code));
            const bool isClosed = code == static_cast<int>(BtErrorCode::ClosedByUser);
            // Codes 202 and 203 count as paid, since only the receipt is missing. So 202 shows its
            // warning and still awaits delivery, 205 shows its text and ends unpaid, and 201 ends
            // unpaid without a popup.
            const bool isPaid = code == 0 || IsPaidWithoutReceipt(code);
            if (isClosed) Debugger::Log("[Service][Payment] Brain tree purchase closed");
            else if (code != 0)
                Debugger::LogError(isPaid ? "[Service][Payment] Brain tree purchase failed to send email"
                                          : "[Service][Payment] Brain tree purchase failed",
                    std::to_string(code) + ", " + requestId + " " + bundleName);
            // The table comes first because it also has texts for paid codes. The general text
            // says that nothing was charged, so it is kept for codes that have no row and are
            // neither paid nor closed, such as 999.
            if (const PaymentProblem* const problem = FindPaymentProblem(code))
                ShowFailure(problem->Title, problem->Message, problem->HasOptionalButton);
            else if (!isPaid && !isClosed)
                ShowFailure(
                    "Payment failed", "The payment didn't go through. You haven't been charged. Please try again.");
            // Neither call has an effect if the server has already delivered: the purchase has ended then.
            isPaid ? purchase->AwaitDelivery() : purchase->End(PurchaseEnding::NotPaid);
        }));
}

namespace {

// Turns the social network's answer into a request for the server. Returns nullopt if a required field is missing.
std::optional<pellavo::FacebookCompletePurchaseRequest> ReadPayment(
    const FacebookAnswer& answer, const std::string& requestId) {
    pellavo::FacebookCompletePurchaseRequest request;
    // The pointers lead into `request` itself: writing through one fills the message, and
    // comparing addresses below tells which field it is.
    const std::pair<const char*, std::string*> fields[] = {{"payment_id", request.mutable_payment_id()},
        {"amount", request.mutable_amount()}, {"currency", request.mutable_currency()},
        {"quantity", request.mutable_quantity()}, {"request_id", request.mutable_request_id()},
        {"status", request.mutable_status()}, {"signed_request", request.mutable_signed_request()}};
    bool isComplete = true;
    for (const auto& [name, field] : fields) {
        const auto found = answer.Payment.find(name);
        if (found != answer.Payment.end()) *field = found->second;
        // Only quantity and status may be absent or empty. The loop goes on after a missing field,
        // so that the log names each one.
        const bool isNeeded = field != request.mutable_quantity() && field != request.mutable_status();
        if (!field->empty() || !isNeeded) continue;
        Debugger::LogError("[Service][Payments] Missing " + std::string(name));
        isComplete = false;
    }
    // A different id is only logged. The payment still counts, and the server gets the id from the
    // answer, not ours.
    if (isComplete && request.request_id() != requestId)
        Debugger::LogError("[Service][Payments] request_id mismatch", request.request_id() + " != " + requestId);
    return isComplete ? std::optional(request) : std::nullopt;
}

}  // namespace

// Saves the payment first and then lets ReportPayments read it back from storage, so that a first
// report and a repeated one take the same path. `self` keeps this service in existence until the
// network answers, and `record` is a copy of the intent that takes up the receipt.
void PaymentsService::PayOnCanvas(const PurchaserPtr& purchase, const std::string& requestId) {
    // Don't use WhileAlive here: if the game restarts while the player pays, the payment must still be saved.
    GetService<FacebookService>()->Purchase(purchase->Order().ProductId, requestId,
        [this, self = shared_from_this(), purchase, requestId, record = purchase->Intent()](
            const FacebookAnswer& paid) mutable {
            const bool isPaid = !paid.Cancelled && paid.Error.empty();
            const auto request = isPaid ? ReadPayment(paid, requestId) : std::nullopt;
            if (request) {
                // The whole request becomes the receipt, as JSON. ReportPayments parses it back
                // into the same message type, so the two must change together.
                google::protobuf::util::MessageToJsonString(*request, &record.Receipt);
                stage::Get<PayloadStorage>().SavePayload(purchase->Cri(), stage::ToJsonText(record));
            }
            // This check must stay below the saving: after a restart the record is all that is
            // left of the payment, and everything from here on needs a live service.
            if (IsDisposed()) return;
            if (request) return ReportPayments();
            if (!paid.Cancelled) purchase->Report().PrintError("Facebook Purchase failed");
            // Without a request, `isPaid` still tells two cases apart: an answer that reports a
            // payment but lacks, say, payment_id ends as Refused, while a cancelled or failed one
            // ends as NotPaid.
            purchase->End(isPaid ? PurchaseEnding::Refused : PurchaseEnding::NotPaid);
            if (!paid.Error.empty()) ShowFailure("Payment failed", "The payment didn't go through. Please try again.");
        });
}

// Posts each saved payment of the current player and repeats this every 30 seconds, so that a lost
// answer or a server failure is made good later. PayOnCanvas and RestoreAll call it too; stopping
// the old timer first keeps a single chain of reports running.
void PaymentsService::ReportPayments() {
    constexpr double SecondsBetweenReports = 30;
    if (_nextReport) _nextReport->StopTimer();
    _nextReport = GetTimerService()->StartTimer(
        SecondsBetweenReports, WhileAlive([this] { ReportPayments(); }), TimeMode::RealTime);
    const auto login = GetFeature<LoginFeature>();
    const auto accounts = GetService<GuestLoginProvider>();
    for (const auto& [cri, payload] : stage::Get<PayloadStorage>().Payloads()) {
        PurchaseIntent record;
        pellavo::FacebookCompletePurchaseRequest request;
        // A record that can't be read or belongs to another account is passed over but not
        // deleted, so it can still be reported once its payer signs in.
        if (!stage::FromJsonText(payload, record) || accounts->AccountOf(record.UserId) != login->UserId() ||
            !google::protobuf::util::JsonStringToMessage(record.Receipt, &request).ok())
            continue;
        // A payment saved in an earlier session has no running purchase. The callback then gets
        // null, and OnPaymentReported has to cope with that.
        const auto waiting = std::ranges::find(_purchases, cri, &Purchaser::Cri);
        GetService<ServerService>()->Post<pellavo::FacebookCompletePurchaseResponse>(
            login->EntryPoint() + "facebook/complete-purchase", request,
            WhileAlive(
                [this, cri, letter = record.MessageId, purchase = waiting == _purchases.end() ? nullptr : *waiting](
                    const auto& answer) { OnPaymentReported(cri, letter, purchase, answer); }));
    }
}

void PaymentsService::OnPaymentReported(
    const std::string& cri, const std::string& letter, const PurchaserPtr& purchase, const Result<>& answer) {
    auto& records = stage::Get<PayloadStorage>();
    // Ignore this answer if the payment is already settled: the server has delivered, or has answered an earlier
    // report.
    if (!records.GetPayload(cri)) return;
    // Any 4xx status is a refusal, except those that mean "sign in again" or "try again later".
    const int status = answer.ErrorCode();
    // For example, 400 deletes the record and ends the purchase as Refused, while 429 or 500 keeps
    // the record and ends it as Unknown, and the next report tries again.
    const bool mayTryAgain = status == 401 || status == 408 || status == 429;
    const bool isRefused = status >= 400 && status < 500 && !mayTryAgain;
    if (answer.Failed() && !isRefused) return purchase ? purchase->End(PurchaseEnding::Unknown) : void();
    // From here on the payment is settled. Reports can overlap if an answer takes longer than 30
    // seconds; the second answer then finds no record and is dropped above.
    records.DeletePayload(cri);
    if (purchase && isRefused) purchase->Report().PrintError("Facebook CompletePurchase failed");
    if (purchase) return isRefused ? purchase->End(PurchaseEnding::Refused) : purchase->AwaitDelivery();
    // No purchase is there to await the delivery, so the inbox is told directly, with the message
    // id that was saved along with the payment.
    if (!isRefused) GetFeature<InboxFeature>()->PurchaseSale(letter);
    // Don't say that the purchase has failed: the server may have refused only because it had already delivered.
    else
        ShowFailure("Your last purchase",
            "Missing something you paid for? Contact support, and we'll find your payment.", true, true);
}

}  // namespace Engine
