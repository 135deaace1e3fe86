/*
 * Carries one request from its encoded body to the callback, over as many attempts as its settings
 * allow. The constructor encodes the body once, and Send creates a new web request for each
 * attempt. When an attempt ends, OnComplete asks the derived class for a result and then either
 * starts a timer for the next attempt or delivers the answer. Delivery also gives the request's
 * slot back to the service. After Dispose, late completions and timers have no effect.
 */
#include "framework/net/http_exchange.h"

#include "framework/logs/debugger.h"
#include "framework/net/message_result.h"
#include "framework/net/proto_serializer.h"
#include "stage/system/format.h"

namespace Foundation {

namespace {

const char* ContentType(HTTPDataFormats format) {
    switch (format) {
        case HTTPDataFormats::JSON: return "application/json; charset=UTF-8";
        case HTTPDataFormats::MsgPack: return "application/msgpack";
        case HTTPDataFormats::Bytes:
        case HTTPDataFormats::RawData: break;
    }
    return "application/octet-stream";
}

// Limits the time without any progress. A large answer may take as long as it needs.
class ProgressTimeoutExchange final : public HTTPService::Exchange {
public:
    using Exchange::Exchange;

    // The timer's callback holds a plain pointer to this object, so the timer must be stopped
    // before the request is given up.
    void Dispose() override {
        StopTimeout();
        Exchange::Dispose();
    }

private:
    const char* LogName() const override { return "[Service][Socket][HttpRequest]"; }

    void Prepare(stage::WebRequest&) override {
        // Without this reset, a timeout in one attempt would make a different failure in the next
        // one look like a timeout.
        _isTimedOut = false;
        StartTimeout();
    }
    void OnProgress() override { StartTimeout(); }

    // The timer stops first, so that it can't run on during the wait before a retry. Success is
    // tested before the flag: an answer that arrived completely counts even if the timer has
    // fired.
    Result<> ToResult(const stage::WebRequest& web) override {
        StopTimeout();
        if (web.Result() == stage::WebResult::Success) return Decode(web.Data());
        if (_isTimedOut) return Result<>::Failure("APIRequest Connection Timed Out!", HTTPService::TimedOut);
        return Result<>::Failure(web.Error(), web.Status());
    }
    // An answer that can't be decoded isn't requested again. After a timeout the configuration
    // decides, and other failures may be repeated.
    bool ShouldRetry(const Result<>& failure) const override {
        if (failure.ErrorCode() == HTTPService::TimedOut) return Config().RetriesAfterTimeout;
        return failure.ErrorCode() != HTTPService::Undecodable;
    }

    // Each call moves the deadline. With a timeout of 500 ms and progress after 400 ms, the
    // attempt may run until 900 ms.
    void StartTimeout() {
        StopTimeout();
        _timeout = Timers().StartTimerMs(Config().TimeoutMS, stage::InAnyCase([this] {
            // Set before the abort, because ToResult needs the flag to tell this timeout from
            // other failures.
            _isTimedOut = true;
            Debugger::Log(stage::Format("APIRequest Timed Out! Timeout: {0}, Uri: {1}", Config().TimeoutMS, Uri()));
            AbortAttempt();
        }));
    }
    void StopTimeout() {
        if (_timeout) std::exchange(_timeout, nullptr)->StopTimer();
    }

    TimerPtr _timeout;
    bool _isTimedOut = false;
};

// Limits the time for the whole answer, and may repeat the request after any failure. Logs each step.
class TesselExchange final : public HTTPService::Exchange {
public:
    using Exchange::Exchange;

    void Dispose() override {
        Trace("Dispose", "RequestID " + std::to_string(Id()));
        Exchange::Dispose();
    }

private:
    const char* LogName() const override { return "[Service][Http][TesselRequest]"; }

    void Trace(const std::string& step, const std::string& details) const {
        Debugger::Log(LogName() + (" " + step), "Uri " + Uri() + ", " + details);
    }

    void Prepare(stage::WebRequest& web) override {
        constexpr double Milliseconds = 1000;
        // Dividing by a double keeps fractions of a second: 1500 ms becomes 1.5.
        web.SetTimeout(Config().TimeoutMS / Milliseconds);
        Trace("send",
            stage::Format("Priority {0}, RequestID {1}, TimeoutMS={2}, DisableCache={3}, Headers={4}",
                stage::EnumName(Priority()), Id(), Config().TimeoutMS, Config().DisableCache, Config().Headers.size()));
    }

    Result<> ToResult(const stage::WebRequest& web) override {
        Trace("OnComplete", stage::Format("RequestID {0}, State={1}, Status={2}, DataLen={3}, Content-Type={4}", Id(),
                                stage::EnumName(web.Result()), web.Status(), web.Data().size(),
                                stage::wire::FindHeader(web.Headers(), "Content-Type")));
        switch (web.Result()) {
            case stage::WebResult::Success: {
                const Result<> answer = Decode(web.Data());
                // A decoding failure gets the same error code suffix as the failures below.
                return answer.Success() ? answer : Fail(answer.Messages().front(), answer.ErrorCode());
            }
            case stage::WebResult::HttpError: return Fail("APIRequest Server Return Error", web.Status());
            case stage::WebResult::Aborted: return Fail("APIRequest Aborted!", HTTPService::Aborted);
            case stage::WebResult::Timeout: return Fail("APIRequest Connection Timed Out!", HTTPService::TimedOut);
            case stage::WebResult::NoConnection:
            case stage::WebResult::BadAnswer:
            case stage::WebResult::InProgress: break;
        }
        // The text of the web error goes only to the log. The caller gets the general message and
        // the code Broken.
        Trace("State=Error", web.Error());
        return Fail("APIRequest Finished with Error!", HTTPService::Broken);
    }
    static Result<> Fail(const std::string& reason, int code) {
        return Result<>::Failure(reason + " Error Code:" + std::to_string(code), code);
    }

    bool ShouldRetry(const Result<>&) const override { return true; }
};

}  // namespace

// Dereferences `request.Config`, so it must be set. HTTPService::Send fills in a missing one
// before it calls this.
std::shared_ptr<HTTPService::Exchange> HTTPService::Exchange::Make(
    HTTPService& service, int id, Request request, ResultCallback callback) {
    if (service.GetConfig().HTTPMethod == RequestMethods::Tessel && !request.Config->IsLarge)
        return std::make_shared<TesselExchange>(service, id, std::move(request), std::move(callback));
    return std::make_shared<ProgressTimeoutExchange>(service, id, std::move(request), std::move(callback));
}

// The configuration is copied, so counting down retries doesn't change the caller's. `_answer`
// stays a plain pointer and is used when the answer arrives, so the message it points to must live
// until then.
HTTPService::Exchange::Exchange(HTTPService& service, int id, Request request, ResultCallback callback)
    : _service(service),
      _id(id),
      _uri(std::move(request.Uri)),
      _answer(request.Answer),
      _config(*request.Config),
      _priority(request.Priority),
      _isPost(request.Body != nullptr),
      _onProgress(std::move(request.OnProgress)),
      _callback(std::move(callback)),
      _timers(service.GetTimerService()),
      _serializer(service.GetService<IProtoSerializer>()) {
    if (request.Body) Encode(*request.Body);
}

// Formats other than JSON are encoded as bytes. An empty JSON body becomes an empty object, so
// that the server still gets valid JSON.
void HTTPService::Exchange::Encode(const Message& message) {
    const bool isJson = _config.HttpDataFormat == HTTPDataFormats::JSON;
    const bool isEncoded = _serializer && (isJson ? _serializer->TryEncodeJson(message, _body)
                                                  : _serializer->TryEncodeBytes(message, _body));
    if (isJson && _body.empty()) _body = "{}";
    if (!isEncoded && !isJson)
        Debugger::LogError("[Service][Http][HTTPPostRequest] Bytes encode failed", message.GetTypeName());
}

// Runs for the first attempt and for each retry. `_isActive` stays set between attempts, so a
// request that waits for its retry keeps its slot in the service.
void HTTPService::Exchange::Send() {
    _isActive = true;
    _retryTimer.reset();
    _web = std::make_unique<stage::WebRequest>(_uri, _isPost ? "POST" : "GET");
    for (const Header& header : _config.Headers)
        if (!header.Key.empty()) _web->SetHeader(header.Key, header.Value);
    if (_isPost) _web->SetBody(_body, ContentType(_config.HttpDataFormat));
    else _web->SetCached(!_config.DisableCache);
    _web->OnProgress = [this](std::uint64_t, std::uint64_t) {
        OnProgress();
        // Keep this request alive: the callback may dispose it.
        const auto self = shared_from_this();
        if (_onProgress) _onProgress(_web->Progress());
    };
    Prepare(*_web);
    // The completion callback shares ownership, so this object outlives its removal from the
    // service while an attempt may still report back.
    _web->Send(stage::InAnyCase([self = shared_from_this()] { self->OnComplete(); }));
}

void HTTPService::Exchange::AbortAttempt() {
    if (_web) _web->Abort();
}

// Clearing the callback releases what it captured. A request that is disposed before its attempt
// completes doesn't call it.
void HTTPService::Exchange::Dispose() {
    _isDisposed = true;
    if (_retryTimer) _retryTimer->StopTimer();
    _web.reset();
    _callback = {};
}

void HTTPService::Exchange::OnComplete() {
    // Dispose has reset `_web`, so going on would dereference null.
    if (_isDisposed) return;
    const Result<> answer = ToResult(*_web);
    if (answer.Success()) return Deliver(answer);
    const std::string details =
        stage::Format("error={0}\ncode={1}\nurl:{2}", answer.Messages().front(), answer.ErrorCode(), _uri);
    const std::string what =
        LogName() + std::string(answer.ErrorCode() == Undecodable ? " parse request failed" : " send request failed");
    // ShouldRetry comes first, because TryRetry uses up a retry and starts the timer.
    if (ShouldRetry(answer) && TryRetry()) return Debugger::Log(what + ", retry", details);
    if (_config.PrintError) Debugger::LogError(what, details);
    Deliver(answer);
}

// The delay grows before it is used. With a delay of 100 ms, a factor of 2 and two retries, the
// waits are 200 and 400 ms. The request fails for good once no retries are left.
bool HTTPService::Exchange::TryRetry() {
    if (_config.RetryCount <= 0) return false;
    --_config.RetryCount;
    _config.SetRetryDelay(_config.RetryDelay * std::max(_config.Backoff, 1));
    Debugger::Log(stage::Format(
        "{0} Retry; Left: {1}, Delay: {2}, Uri: {3}", LogName(), _config.RetryCount, _config.RetryDelay, _uri));
    _retryTimer = _timers->StartTimerMs(_config.RetryDelay, stage::InAnyCase([self = shared_from_this()] {
        if (!self->_isDisposed) self->Send();
    }));
    return true;
}

Result<> HTTPService::Exchange::Decode(const std::string& data) const {
    // Without a message type the caller gets the data as it came, whatever the format.
    if (!_answer) return Result<std::string>(data);
    std::shared_ptr<Message> message(_answer->New());
    const bool isJson = _config.HttpDataFormat == HTTPDataFormats::JSON;
    // An empty answer is a message in which all fields have their defaults.
    const bool isDecoded = data.empty() || (_serializer && (isJson ? _serializer->TryDecodeJson(data, *message)
                                                                   : _serializer->TryDecodeBytes(data, *message)));
    if (isDecoded) return MessageResult(std::move(message));
    return Result<>::Failure(isJson ? "ParseResponse(JSON): TryDecodeJson returned false or null"
                                    : "ParseResponse(Bytes): TryDecodeBytes returned false or null",
        Undecodable);
}

void HTTPService::Exchange::Deliver(const Result<>& answer) {
    // Keep this request and the service alive: the callback may end both.
    const auto self = shared_from_this();
    const auto service = std::static_pointer_cast<HTTPService>(_service.shared_from_this());
    // Taking the callback out ensures that it is called at most once. The answer is copied,
    // because with a simulated latency the call happens after this method has returned.
    const auto tell = [callback = std::exchange(_callback, {}), answer] { callback(answer); };
    try {
        const auto latency = _config.IsLarge ? 0 : static_cast<std::int64_t>(service->DebugSimulatedLatency);
        latency > 0 ? void(_timers->StartTimerMs(latency, stage::InAnyCase(tell), TimeMode::RealTime)) : tell();
    } catch (...) {
        Debugger::LogException("[Service][Http] callback of a request's answer");
    }
    // DisposeRequest sends the next waiting request. Call it after the callback, which may have added a more important
    // request.
    service->DisposeRequest(_id);
}

}  // namespace Foundation
