/*
 * Fills in the flags of an outcome and its list of messages. Messages are only ever added here,
 * and a failure stays a failure when further messages or outcomes are added.
 */
#include "framework/core/result.h"

#include "stage/core/log.h"

namespace Foundation {

// Even an empty message becomes an entry in the list.
Result<>::Result(bool success, std::string message, int errorCode) : _errorCode(errorCode), _success(success) {
    AddMessage(std::move(message));
}

void Result<>::SetFailure(std::string message) {
    _success = false;
    AddMessage(std::move(message));
}

void Result<>::SetFailure(const std::vector<std::string>& messages) {
    _success = false;
    AddMessage(messages);
}

void Result<>::SetCanceled(std::string message) {
    _canceled = true;
    SetFailure(std::move(message));
}

void Result<>::AddMessage(const std::vector<std::string>& messages) {
    // Loop by index: `messages` may be this result's own list, which grows here.
    const std::size_t count = messages.size();
    for (std::size_t i = 0; i < count; ++i) _message.push_back(messages[i]);
}

// Takes over only the messages and the failure. This result keeps its own error code, canceled
// flag and data.
Result<>& Result<>::AddResult(const Result& result) {
    if (result.Failed()) _success = false;
    AddMessage(result._message);
    return *this;
}

void Result<>::AssertError(bool condition, std::string message) {
    if (!condition) SetFailure(std::move(message));
}

void Result<>::FailExpression(std::string_view text) { SetFailure("condition failed: " + std::string(text)); }

// Must run inside a catch block, as in ValidateCondition, because the text describes the exception
// that is being handled.
void Result<>::FailThrowingExpression() {
    SetFailure(
        "Exception while validating null object - make sure you pass function with single object & no operators "
        "(() => obj) \n " +
        stage::DescribeCurrentException());
}

std::string Result<>::ToString() const {
    std::string text = _success ? "Result successful: True\n" : "Result successful: False\n";
    for (std::size_t i = 0; i < _message.size(); ++i) text += std::to_string(i + 1) + ": " + _message[i] + "\n";
    return text;
}

}  // namespace Foundation
