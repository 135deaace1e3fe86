/*
 * Takes a request from Send to its single end. Send subscribes to the network's polling and either
 * starts an exchange or keeps a cached answer for the next poll. Poll then handles aborting,
 * cached answers, the time limit and progress, while the exchange reports its answer or failure
 * through its callbacks. These paths meet in End, which records the result, stops the polling and
 * calls the handler last.
 */
#include "stage/net/web_request.h"

#include "stage/core/clock.h"
#include "stage/core/enum.h"
#include "stage/core/log.h"
#include "stage/core/stage.h"
#include "stage/net/network.h"
#include "stage/net/web_cache.h"

namespace stage {

WebRequest::WebRequest(std::string url, std::string method) {
    _request.url = std::move(url);
    _request.method = std::move(method);
}

WebRequest::~WebRequest() = default;

void WebRequest::SetHeader(std::string_view name, std::string value) {
    // Header names don't depend on case, so "content-type" is removed when "Content-Type" is set.
    std::erase_if(_request.headers, [&](const auto& header) { return EqualIgnoringCase(header.first, name); });
    _request.headers.emplace_back(name, std::move(value));
}

void WebRequest::SetBody(std::string bytes, std::string contentType) {
    _request.body = std::move(bytes);
    SetHeader("Content-Type", std::move(contentType));
}

void WebRequest::Send(LateCallback<> onEnd) {
    // The subscription is active while the request runs, and IsDone holds after it has ended, so a
    // request can't be sent twice.
    if (_polling.IsActive() || IsDone()) return;
    _onEnd = std::move(onEnd);
    _startTime = Get<Clock>().RealTime();
    auto& network = Get<Network>();
    _polling = network.OnPolled.Subscribe([this] { Poll(); });

    _isCached = _isCached && _request.method == "GET";
    // This must come before the request is sent, because Find may add a header that asks the
    // server about an outdated answer.
    if (_isCached) _cached = Get<WebCache>().Find(_request);
    // The next Poll delivers the cached answer, so `onEnd` isn't called from within Send.
    if (_cached) return;
    _exchange = network.Transport().Send(_request);
    _exchange->onAnswer = [this](wire::Answer answer) { Take(std::move(answer)); };
    _exchange->onFailure = [this](wire::Failure failure, const std::string& reason) {
        End(failure == wire::Failure::BadAnswer ? WebResult::BadAnswer : WebResult::NoConnection, reason);
    };
}

void WebRequest::Abort() {
    // The flag alone ends nothing: the next Poll sees it and calls End. If it is set before Send,
    // the first poll after Send ends the request.
    _isAborted = true;
    _exchange.reset();
}

float WebRequest::Progress() const {
    if (_result == WebResult::Success) return 1;
    // A total of 0 means that the size is unknown. The limit of 1 holds even if more arrives than
    // was announced.
    return _total > 0 ? static_cast<float>(std::min(1.0, static_cast<double>(_received) / _total)) : 0;
}

void WebRequest::Poll() {
    if (_isAborted) return End(WebResult::Aborted, "User Aborted");
    if (_cached) return Take(*std::exchange(_cached, {}));

    const double elapsed = Get<Clock>().RealTime() - _startTime;
    if (_timeout > 0 && elapsed > _timeout) return End(WebResult::Timeout, "Request timeout");

    // The exchange exists here: the two cases without one, an aborted request and a cached answer,
    // have returned above.
    if (_exchange->received == _received) return;
    _received = _exchange->received;
    _total = _exchange->total;
    // Call a copy of the handler, because the handler may destroy this object.
    if (const auto handler = OnProgress) handler(_received, _total);
}

void WebRequest::Take(wire::Answer answer) {
    if (_isCached) answer = Get<WebCache>().Take(_request, std::move(answer));
    // Kept before the status is checked, so that Status, Headers and Data also work after an HTTP
    // error.
    _answer = std::move(answer);
    if (_answer.status >= 400) return End(WebResult::HttpError, "HTTP status " + std::to_string(_answer.status));
    End(WebResult::Success, {});
}

void WebRequest::End(WebResult result, std::string error) {
    _result = result;
    _error = std::move(error);
    const WebLogLevel level = result == WebResult::Success     ? WebLogLevel::Information
                              : result == WebResult::HttpError ? WebLogLevel::Warning
                                                               : WebLogLevel::Error;
    if (level >= Get<Network>().LogLevel())
        Log("[Stage][Web] " + _request.method + " " + _request.url + ": " + EnumName(result) + " " + _error);
    _exchange.reset();
    _polling.End();
    // The handler is moved to a local variable, because it may destroy this object. Nothing after
    // the call may use a member.
    const auto handler = std::exchange(_onEnd, nullptr);
    if (!handler) return;
    try {
        handler();
    } catch (...) {
        LogCurrentException("end of a web request");
    }
}

}  // namespace stage
