// One request over http or https.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "stage/core/enum.h"
#include "stage/core/event.h"
#include "stage/wire/transport.h"

namespace stage {

enum class WebResult {
    InProgress,
    Success,
    NoConnection,
    Timeout,
    Aborted,
    HttpError,  // the server answered with a status of 400 or more
    BadAnswer,  // it came damaged or too large
};
BOOST_DESCRIBE_ENUM(WebResult, InProgress, Success, NoConnection, Timeout, Aborted, HttpError, BadAnswer)

// Who lets go of it before it ends hears nothing more. It may be let go of inside its own callback.
class WebRequest {
public:
    explicit WebRequest(std::string url, std::string method = "GET");
    ~WebRequest();
    WebRequest(const WebRequest&) = delete;
    WebRequest& operator=(const WebRequest&) = delete;

    // Replaces one of the same name.
    void SetHeader(std::string_view name, std::string value);
    void SetBody(std::string bytes, std::string contentType);
    // For the whole request, in seconds of real time; 0 for none.
    void SetTimeout(double seconds) { _timeout = seconds; }
    // Takes fresh answers from the WebCache and puts them there. For GET only.
    void SetCached(bool isCached) { _isCached = isCached; }

    std::function<void(std::uint64_t received, std::uint64_t total)> OnProgress;

    // Once. `onEnd` comes at the start of a later frame, whatever happens.
    void Send(std::function<void()> onEnd = {});
    // Ends with the next frame.
    void Abort();

    const std::string& Url() const { return _request.url; }
    bool IsDone() const { return _result != WebResult::InProgress; }
    WebResult Result() const { return _result; }
    // 0 when no answer came.
    int Status() const { return _answer.status; }
    // Empty after a success.
    const std::string& Error() const { return _error; }
    const std::string& Data() const { return _answer.body; }
    const wire::Headers& Headers() const { return _answer.headers; }
    // From 0 to 1. Stays 0 while the server does not say how much is to come.
    float Progress() const;

private:
    void Poll();
    void Take(wire::Answer answer);
    void End(WebResult result, std::string error);

    wire::Request _request;
    double _timeout = 0;
    bool _isCached = false;

    std::function<void()> _onEnd;
    std::shared_ptr<wire::Exchange> _exchange;
    std::optional<wire::Answer> _cached;
    Subscription _polling;
    double _startTime = 0;
    bool _isAborted = false;
    std::uint64_t _received = 0;
    std::uint64_t _total = 0;

    WebResult _result = WebResult::InProgress;
    std::string _error;
    wire::Answer _answer{.status = 0};
};

}  // namespace stage
