/*
 * Turns the number that the payment page reports into the title and text of a popup, by searching
 * a fixed table. The table is constant, so a returned pointer stays valid for the whole run. Null
 * leaves it to the caller to decide what to say.
 */
#include "game/payments/payment_page.h"

#include <algorithm>
#include <iterator>

namespace Engine {

namespace {

constexpr const char* TryLater = "Oops, Something is wrong, please try again later";
constexpr const char* NoReceipt =
    "You forgot to add a valid email, if you want to receive receipt, please contact the support team in settings menu";
constexpr const char* TryOtherWay =
    "Oops, Something went wrong, please refresh your game or try a different payment method!";

// Rows without a fourth value get no support button. ClosedByUser has no row on purpose of the
// lookup: PayOnPage shows whatever it finds here, so a row would bring up a popup each time the
// player closes the page. Codes must not repeat, because the first match wins.
constexpr PaymentProblem Problems[] = {
    {BtErrorCode::RequestValidationError, "Pay request validation failed", TryLater},
    {BtErrorCode::CommunicationError, "Pay service failed",
        "There is an error trying to connect a pay service, please try again later"},
    {BtErrorCode::MissingEmail, "Missing email warning", NoReceipt, true},
    {BtErrorCode::SendingEmailError, "Sending receipt warning", NoReceipt, true},
    {BtErrorCode::CVVError, "Wrong CVV", "Ooops! Wrong CVV, Please try again"},
    {BtErrorCode::GeneralPaymentDeclined, "Bank issues",
        "Ooops! There seems to be an issue with your payment method. Please try a different method or contact your bank."},
    {BtErrorCode::RequestFailed, "Request failed", TryLater},
    {BtErrorCode::PurchaseIntentNotFound, "Purchase not found", TryLater},
    {BtErrorCode::InvalidIntent, "Invalid Purchase", TryLater},
    {BtErrorCode::AvataxTransactionCreateError, "Transaction error", TryLater},
    {BtErrorCode::InvalidTransactionId, "Invalid Transaction", TryLater},
    {BtErrorCode::NoAvailableGeneralServer, "Service not available", TryLater},
    {BtErrorCode::EmailFailed, "Failed sending warning",
        "Oops, Something is wrong!  Please contact our support team to receive your receipt", true},
    {BtErrorCode::UserIsBlocked, "Service not available", "Oops, Something is wrong! Please contact support", true},
    {BtErrorCode::FatalRequestFailed, "Request failed", TryOtherWay, true},
    {BtErrorCode::BraintreeTransactionCreateError, "Transaction error", TryOtherWay, true},
    {BtErrorCode::DatabaseTransactionCreateError, "Transaction error", TryOtherWay, true},
    {BtErrorCode::IntentUpdateError, "Purchase failed", TryOtherWay, true},
    {BtErrorCode::FullfillmentFailed, "Purchase failed", TryOtherWay, true},
};

}  // namespace

const PaymentProblem* FindPaymentProblem(int code) {
    // The enum's underlying type is int, so casting an unknown number is well defined and simply
    // matches nothing: 404 finds "Invalid Transaction", while 0, 201 and 999 give null.
    const auto* const found = std::ranges::find(Problems, static_cast<BtErrorCode>(code), &PaymentProblem::Code);
    return found == std::end(Problems) ? nullptr : found;
}

}  // namespace Engine
