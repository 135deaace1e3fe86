#include "framework/net/http_service.h"

#include "framework/core/ab_testing_service.h"
#include "framework/core/timer_service.h"
#include "framework/logs/debugger.h"
#include "framework/net/client_version.h"
#include "framework/net/message_result.h"
#include "framework/net/proto_serializer.h"
#include "stage/core/stage.h"
#include "stage/net/web_cache.h"
#include "stage/net/web_request.h"
#include "stage/system/format.h"
#include "stage/system/preferences.h"
#include "stage/system/random.h"
#include "stage/wire/address.h"

namespace Foundation {

STAGE_REGISTER(HTTPServiceConfig);

namespace {

constexpr int LeastRetryDelay = 20, LeastTimeout = 200, LeastBackoff = 1;

bool Accept(const char* refusal, int value, int least) {
    Debugger::Assert(stage::Format(refusal, least), value >= least);
    return value >= least;
}

const char* ContentType(HTTPDataFormats format) {
    switch (format) {
        case HTTPDataFormats::JSON: return "application/json; charset=UTF-8";
        case HTTPDataFormats::MsgPack: return "application/msgpack";
        case HTTPDataFormats::Bytes:
        case HTTPDataFormats::RawData: break;
    }
    return "application/octet-stream";
}

}  // namespace

void HTTPRequestConfig::SetHeader(const std::string& key, std::string value) {
    std::erase_if(Headers, [&](const Header& header) { return header.Key == key; });
    Headers.push_back({key, std::move(value)});
}

void HTTPRequestConfig::SetRetryCount(int count) {
    if (Accept("HTTPConfig Retry Count should be more or equal to {0}", count, 0)) RetryCount = count;
}
void HTTPRequestConfig::SetRetryDelay(int milliseconds) {
    if (Accept("Retry Delay equal or bigger than {0} ms", milliseconds, LeastRetryDelay)) RetryDelay = milliseconds;
}
void HTTPRequestConfig::SetTimeoutMS(int milliseconds) {
    if (Accept("HTTPConfig Timeout must be equal or bigger than {0} ms", milliseconds, LeastTimeout))
        TimeoutMS = milliseconds;
}
void HTTPRequestConfig::SetBackoff(int factor) {
    if (Accept("Backoff must be equal or bigger than {0}", factor, LeastBackoff)) Backoff = factor;
}

HTTPRequestConfig HTTPRequestConfig::Repeatable() const {
    HTTPRequestConfig config = *this;
    config.RetryCount = HarmlessRetries;
    return config;
}

std::string IHttpService::GetQueryString(const QueryData& queryData) {
    return queryData.empty() ? std::string() : "?" + stage::wire::ToText(queryData);
}

// One request with all its attempts.
class HTTPService::Exchange : public std::enable_shared_from_this<Exchange> {
public:
    Exchange(HTTPService& service, int id, Request request, ResultCallback callback)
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

    int Id() const { return _id; }
    RequestPriority Priority() const { return _priority; }
    bool IsActive() const { return _isActive; }

    void Send() {
        _isActive = true;
        _retryTimer.reset();
        _web = std::make_unique<stage::WebRequest>(_uri, _isPost ? "POST" : "GET");
        for (const Header& header : _config.Headers)
            if (!header.Key.empty()) _web->SetHeader(header.Key, header.Value);
        if (_isPost) _web->SetBody(_body, ContentType(_config.HttpDataFormat));
        else _web->SetCached(!_config.DisableCache);
        _web->OnProgress = [this](std::uint64_t, std::uint64_t) {
            // A large answer may take its time, as long as it comes.
            StartTimeout();
            // Whoever watches may end the request.
            const auto self = shared_from_this();
            if (_onProgress) _onProgress(_web->Progress());
        };
        StartTimeout();
        _web->Send([self = shared_from_this()] { self->OnComplete(); });
    }

    void Dispose() {
        _isDisposed = true;
        StopTimeout();
        if (_retryTimer) _retryTimer->StopTimer();
        _web.reset();
        _callback = {};
    }

private:
    void Encode(const Message& message) {
        const bool isJson = _config.HttpDataFormat == HTTPDataFormats::JSON;
        const bool isEncoded = _serializer && (isJson ? _serializer->TryEncodeJson(message, _body)
                                                      : _serializer->TryEncodeBytes(message, _body));
        if (isJson && _body.empty()) _body = "{}";
        if (!isEncoded && !isJson)
            Debugger::LogError("[Service][Http][HTTPPostRequest] Bytes encode failed", message.GetTypeName());
    }

    void StartTimeout() {
        StopTimeout();
        _timeout = _timers->StartTimerMs(_config.TimeoutMS, [this] {
            _isTimedOut = true;
            Debugger::Log(stage::Format("APIRequest Timed Out! Timeout: {0}, Uri: {1}", _config.TimeoutMS, _uri));
            if (_web) _web->Abort();
        });
    }
    void StopTimeout() {
        if (_timeout) std::exchange(_timeout, nullptr)->StopTimer();
    }

    void OnComplete() {
        StopTimeout();
        if (_isDisposed) return;
        if (_web->Result() == stage::WebResult::Success) return Deliver(Decode(_web->Data()));

        const std::string error = _isTimedOut ? "APIRequest Connection Timed Out!" : _web->Error();
        const int code = _isTimedOut ? TimedOut : _web->Status();
        const std::string details = stage::Format("error={0}\ncode={1}\nurl:{2}", error, code, _uri);
        if (TryRetry()) return Debugger::Log("[Service][Socket][HttpRequest] send request failed, retry", details);
        if (_config.PrintError) Debugger::LogError("[Service][Socket][HttpRequest] send request failed", details);
        Deliver(Result<>::Failure(error, code));
    }

    bool TryRetry() {
        if (_config.RetryCount <= 0) return false;
        --_config.RetryCount;
        _config.SetRetryDelay(_config.RetryDelay * std::max(_config.Backoff, LeastBackoff));
        _isTimedOut = false;
        Debugger::Log(stage::Format("[Service][Socket][Request] Retry; Left: {0}, Delay: {1}, Uri: {2}",
            _config.RetryCount, _config.RetryDelay, _uri));
        _retryTimer = _timers->StartTimerMs(_config.RetryDelay, [self = shared_from_this()] {
            if (!self->_isDisposed) self->Send();
        });
        return true;
    }

    Result<> Decode(const std::string& data) const {
        if (!_answer) return Result<std::string>(data);
        std::shared_ptr<Message> message(_answer->New());
        const bool isJson = _config.HttpDataFormat == HTTPDataFormats::JSON;
        // Without any bytes, every field has its default.
        const bool isDecoded = data.empty() || (_serializer && (isJson ? _serializer->TryDecodeJson(data, *message)
                                                                       : _serializer->TryDecodeBytes(data, *message)));
        if (isDecoded) return MessageResult(std::move(message));
        const std::string reason = isJson ? "ParseResponse(JSON): TryDecodeJson returned false or null"
                                          : "ParseResponse(Bytes): TryDecodeBytes returned false or null";
        if (_config.PrintError)
            Debugger::LogError("[Service][Socket][HttpRequest] parse request failed", reason + "\nurl:" + _uri);
        return Result<>::Failure(reason, Undecodable);
    }

    void Deliver(const Result<>& answer) {
        // The callback may end the service.
        const auto self = shared_from_this();
        const auto service = std::static_pointer_cast<HTTPService>(_service.shared_from_this());
        const auto tell = [callback = std::exchange(_callback, {}), answer] { callback(answer); };
        try {
            const auto latency = static_cast<std::int64_t>(service->DebugSimulatedLatency);
            latency > 0 ? void(_timers->StartTimerMs(latency, tell, TimeMode::RealTime)) : tell();
        } catch (...) {
            Debugger::LogException("[Service][Http] callback of an answer");
        }
        // Its place is free only now: what the callback asks for next may be more important than what waits.
        service->DisposeRequest(_id);
    }

    HTTPService& _service;
    const int _id;
    const std::string _uri;
    const Message* const _answer;
    HTTPRequestConfig _config;
    const RequestPriority _priority;
    const bool _isPost;
    const ProgressCallback _onProgress;
    ResultCallback _callback;
    const std::shared_ptr<ITimerService> _timers;
    const std::shared_ptr<IProtoSerializer> _serializer;
    std::string _body;
    std::unique_ptr<stage::WebRequest> _web;
    TimerPtr _timeout, _retryTimer;
    bool _isActive = false, _isTimedOut = false, _isDisposed = false;
};

void HTTPService::Initialize() {
    const auto flags = GetService<ABTestingService>();
    auto& preferences = stage::Get<stage::Preferences>();
    constexpr const char* clearedFor = "lastHttpCacheClearVersion";
    const std::string& version = ClientVersionUtils::Version();
    if (flags && flags->FlagEnabled("clear_http_cache_flag", true) && preferences.GetString(clearedFor) != version) {
        preferences.SetString(clearedFor, version);
        stage::Get<stage::WebCache>().Clear();
    }
    Debugger::Log(stage::Format("Initialized HTTP Service with max connections per server: {0}",
        GetConfig().RequestConfig.MaxConnectionPerServer));
}

void HTTPService::DisposeOwned() {
    for (const auto& [id, request] : std::exchange(_requests, {})) request->Dispose();
    _pendingRequests.clear();
    BaseService::DisposeOwned();
}

HTTPRequestConfig HTTPService::GetBasicConfig() const {
    const HTTPRequestConfig& own = GetConfig().RequestConfig;
    HTTPRequestConfig config;
    config.HttpDataFormat = own.HttpDataFormat;
    config.Headers = own.Headers;
    config.SetRetryCount(own.RetryCount);
    config.SetRetryDelay(own.RetryDelay);
    config.SetTimeoutMS(own.TimeoutMS);
    config.SetBackoff(own.Backoff);
    return config;
}

int HTTPService::Send(Request request, ResultCallback callback) {
    const int id = _nextRequestId++;
    if (DebugRequestFailRate > 0 && stage::Get<stage::Random>().Value() < DebugRequestFailRate) {
        callback(Result<>::Failure("Simulated Failure!"));
        return id;
    }
    if (IsDisposed() || !GetServiceResolver()) {
        callback(Result<>::Failure("the HTTP service has ended"));
        return id;
    }
    if (!request.Config) {
        request.Config = GetBasicConfig();
        // Whoever downloads plain bytes keeps them himself, and what came damaged must come anew.
        request.Config->DisableCache = !request.Answer;
    }
    const auto exchange = std::make_shared<Exchange>(*this, id, std::move(request), std::move(callback));
    _requests.emplace(id, exchange);
    const auto place = std::find_if(_pendingRequests.begin(), _pendingRequests.end(),
        [&](const auto& waiting) { return waiting->Priority() < exchange->Priority(); });
    _pendingRequests.insert(place, exchange);
    StartNextPendingRequest();
    return id;
}

void HTTPService::StartNextPendingRequest() {
    const int limit = std::max(GetConfig().RequestConfig.MaxConnectionPerServer, 1);
    if (_pendingRequests.empty() || _activeRequests >= limit) return;
    const auto next = _pendingRequests.front();
    _pendingRequests.erase(_pendingRequests.begin());
    ++_activeRequests;
    next->Send();
}

void HTTPService::DisposeRequest(int requestId) {
    const auto found = _requests.find(requestId);
    if (found == _requests.end()) return;
    const auto request = found->second;
    _requests.erase(found);
    std::erase(_pendingRequests, request);
    request->Dispose();
    if (!request->IsActive()) return;
    // Its place is free for the next one.
    --_activeRequests;
    StartNextPendingRequest();
}

}  // namespace Foundation
