// On the web, the page that hosts the game takes card payments. It reports the result as a number: 0 for success,
// otherwise usually a BtErrorCode.
#pragma once

#include <functional>
#include <string>

namespace Engine {

// Opens the payment page. `intentId` is the server's ID for the payment, `token` the player's session token. The
// receipt names `bundleName` and goes to `email`.
using PaymentPage = std::function<void(const std::string& intentId, const std::string& token,
    const std::string& bundleName, const std::string& email, std::function<void(int code)> onClosed)>;

// For builds without such a page: every payment succeeds immediately.
inline void WithoutPaymentPage(const std::string&, const std::string&, const std::string&, const std::string&,
    const std::function<void(int code)>& onClosed) {
    onClosed(0);
}

enum class BtErrorCode {
    RequestValidationError = 1,
    CommunicationError = 200,
    ClosedByUser = 201,
    MissingEmail = 202,
    SendingEmailError = 203,
    CVVError = 204,
    GeneralPaymentDeclined = 205,
    RequestFailed = 400,
    PurchaseIntentNotFound = 401,
    InvalidIntent = 402,
    AvataxTransactionCreateError = 403,
    InvalidTransactionId = 404,
    NoAvailableGeneralServer = 405,
    EmailFailed = 406,
    UserIsBlocked = 412,
    FatalRequestFailed = 500,
    BraintreeTransactionCreateError = 501,
    DatabaseTransactionCreateError = 502,
    IntentUpdateError = 503,
    FullfillmentFailed = 504,
};

struct PaymentProblem {
    BtErrorCode Code;
    const char* Title;
    const char* Message;
    // Whether the popup has a button that leads to support.
    bool HasOptionalButton = false;
};

// Returns what to tell the player, or null if there is no text for this code.
const PaymentProblem* FindPaymentProblem(int code);

// Whether the payment succeeded and only the receipt could not be sent.
constexpr bool IsPaidWithoutReceipt(int code) {
    return code == static_cast<int>(BtErrorCode::MissingEmail) ||
           code == static_cast<int>(BtErrorCode::SendingEmailError);
}

}  // namespace Engine
