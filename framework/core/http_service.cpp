/*
 * Checks request settings against fixed minimums, and turns byte downloads and query lists into
 * the form that Start takes. Nothing is sent here: a derived service does that in Start, and the
 * answer comes back through the callback that GetBytes wraps.
 */
#include "framework/core/http_service.h"

#include "framework/core/debugger.h"
#include "stage/system/format.h"
#include "stage/wire/address.h"

namespace Foundation {

namespace {

void SetAtLeast(int smallest, int& setting, int value, std::string_view complaint) {
    // The assertion gets the complaint, and the separate test keeps a low value out:
    // SetRetryDelay(10) leaves RetryDelay as it was, while 20 is accepted.
    Debugger::Assert(stage::Format(complaint, smallest), value >= smallest);
    if (value >= smallest) setting = value;
}

}  // namespace

void HTTPRequestConfig::SetRetryCount(int count) {
    SetAtLeast(0, RetryCount, count, "HTTPConfig Retry Count should be more or equal to {0}");
}

void HTTPRequestConfig::SetBackoff(int factor) {
    SetAtLeast(1, Backoff, factor, "Backoff must be equal or bigger than {0}");
}

void HTTPRequestConfig::SetRetryDelay(int milliseconds) {
    SetAtLeast(20, RetryDelay, milliseconds, "Retry Delay equal or bigger than {0} ms");
}

void HTTPRequestConfig::SetTimeoutMS(int milliseconds) {
    SetAtLeast(200, TimeoutMS, milliseconds, "HTTPConfig Timeout must be equal or bigger than {0} ms");
}

int IHttpService::GetBytes(const std::string& uri, ResultCallbackOf<std::string> callback, HTTPRequestOptions options) {
    return Start(
        uri, nullptr, nullptr,
        [callback = std::move(callback)](const Result<>& answer) {
            // An empty callback is allowed: the request still starts, and its answer is dropped.
            if (!callback) return;
            Result<std::string> bytes(answer);
            if (answer.Failed()) {
                bytes.SetFailure("Request failed!");
                bytes.SetErrorCode(0);
            }
            callback(bytes);
        },
        std::move(options));
}

std::string IHttpService::WithQuery(const std::string& uri, const Query& queryData) {
    std::string address = uri;
    // The first pair is told by its address, not its key, so a repeated key doesn't add a second
    // question mark.
    for (const auto& [key, value] : queryData)
        address += (&key == &queryData.front().first ? "?" : "") + stage::wire::PercentEncode(key) + '=' +
                   stage::wire::PercentEncode(value) + '&';
    return address;
}

}  // namespace Foundation
