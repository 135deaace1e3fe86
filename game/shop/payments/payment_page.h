// On the web, the page around the game takes card payments. It answers with a number.
#pragma once

#include <functional>
#include <string>

namespace Engine {

// Gets the server's number for the payment, the player's session, and what the bill shall say and where it goes.
using PaymentPage = std::function<void(const std::string& intentId, const std::string& token,
    const std::string& bundleName, const std::string& email, std::function<void(int code)> onClosed)>;

// There is no page around this build: all is paid at once.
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
    // Leads to the support.
    bool HasOptionalButton = false;
};

// What the player reads. Nothing for a code that has no words of its own.
const PaymentProblem* FindPaymentProblem(int code);

// The money has come, only the bill could not be sent.
constexpr bool IsPaidWithoutBill(int code) {
    return code == static_cast<int>(BtErrorCode::MissingEmail) ||
           code == static_cast<int>(BtErrorCode::SendingEmailError);
}

}  // namespace Engine
