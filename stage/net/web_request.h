// One request over http or https.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "stage/core/enum.h"
#include "stage/core/event.h"
#include "stage/core/late_callback.h"
#include "stage/wire/transport.h"

namespace stage {

enum class WebResult {
    InProgress,
    Success,
    NoConnection,
    Timeout,
    Aborted,
    HttpError,  // the server answered with a status of 400 or more
    BadAnswer,  // the answer is damaged or too large
};
BOOST_DESCRIBE_ENUM(WebResult, InProgress, Success, NoConnection, Timeout, Aborted, HttpError, BadAnswer)

// A web request. If it is destroyed before it ends, its callbacks aren't called any more. A callback may destroy the
// request.
class WebRequest {
public:
    explicit WebRequest(std::string url, std::string method = "GET");
    ~WebRequest();
    WebRequest(const WebRequest&) = delete;
    WebRequest& operator=(const WebRequest&) = delete;

    // Adds a header. Replaces one of the same name.
    void SetHeader(std::string_view name, std::string value);
    void SetBody(std::string bytes, std::string contentType);
    // Sets the longest time for the whole request, in seconds of real time. 0 means that there is no limit.
    void SetTimeout(double seconds) { _timeout = seconds; }
    // Sets whether to use the WebCache. Has no effect on requests other than GET.
    void SetCached(bool isCached) { _isCached = isCached; }

    std::function<void(std::uint64_t received, std::uint64_t total)> OnProgress;

    // Sends the request. A second call does nothing. `onEnd` is called at the start of a later frame, even if the
    // request fails.
    void Send(LateCallback<> onEnd = {});
    // Ends the request in the next frame.
    void Abort();

    const std::string& Url() const { return _request.url; }
    bool IsDone() const { return _result != WebResult::InProgress; }
    WebResult Result() const { return _result; }
    // The status of the answer, such as 404. 0 if there is no answer.
    int Status() const { return _answer.status; }
    // The reason for a failure. Empty after a success.
    const std::string& Error() const { return _error; }
    const std::string& Data() const { return _answer.body; }
    const wire::Headers& Headers() const { return _answer.headers; }
    // Returns how much of the answer has arrived, from 0 to 1. If the server doesn't say how large the answer is,
    // returns 0 until the end.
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
