// Everything that goes over HTTP: sign-in, mailbox, leaderboards, downloads. At most a few requests run at once, the
// important ones first.
//
//     GetHTTPService()->Post<pellavo::LoginResponse>(uri, request, WhileAlive([this](const auto& answer) { … }));
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "framework/core/base_service.h"
#include "framework/core/result.h"
#include "stage/net/network.h"

namespace google::protobuf {
class Message;
}

namespace Foundation {

// MsgPack is what some servers call the same bytes.
enum class HTTPDataFormats { JSON, Bytes, RawData, MsgPack };
BOOST_DESCRIBE_ENUM(HTTPDataFormats, JSON, Bytes, RawData, MsgPack)

enum class RequestPriority { Low, High };
BOOST_DESCRIBE_ENUM(RequestPriority, Low, High)

struct Header {
    std::string Key, Value;
    STAGE_DESCRIBE(Header, (), Key, Value)
};

// How one request is made. Each request has its own copy.
struct HTTPRequestConfig {
    static constexpr int HarmlessRetries = 2;

    HTTPDataFormats HttpDataFormat = HTTPDataFormats::JSON;
    std::vector<Header> Headers;
    int MaxConnectionPerServer = 6;
    int RetryCount = 0;
    // Each further wait is this many times as long.
    int Backoff = 1;
    int RetryDelay = 20;
    // Without any progress, in milliseconds.
    int TimeoutMS = 200;
    bool DisableCache = false;
    bool PrintError = true;
    // However requests are made otherwise: this one may take its time, as long as something comes.
    bool IsLarge = false;
    // Of a large one: whether it is tried again when nothing has come for so long.
    bool RetriesAfterTimeout = true;

    void SetHeader(const std::string& key, std::string value);
    // What makes no sense is refused, and the old value stays.
    void SetRetryCount(int count);
    void SetRetryDelay(int milliseconds);
    void SetTimeoutMS(int milliseconds);
    void SetBackoff(int factor);
    // For what may reach the server twice without harm, such as a download: it is tried three times.
    HTTPRequestConfig Repeatable() const;

    STAGE_DESCRIBE(HTTPRequestConfig, (), HttpDataFormat, Headers, MaxConnectionPerServer, RetryCount, Backoff,
        RetryDelay, TimeoutMS, DisableCache, PrintError)
};

// Two ways to make the same requests: see http_exchange.h.
enum class RequestMethods { EngineWebRequest, Tessel };
BOOST_DESCRIBE_ENUM(RequestMethods, EngineWebRequest, Tessel)

class HTTPServiceConfig final : public BaseServiceConfig {
public:
    stage::WebLogLevel LogLevel = stage::WebLogLevel::None;
    RequestMethods HTTPMethod = RequestMethods::EngineWebRequest;
    HTTPRequestConfig RequestConfig;
    STAGE_DESCRIBE(HTTPServiceConfig, (BaseServiceConfig), LogLevel, HTTPMethod, RequestConfig)
};

class IHttpService {
public:
    using Message = google::protobuf::Message;
    using ProgressCallback = std::function<void(float progress)>;
    using QueryData = std::vector<std::pair<std::string, std::string>>;

    virtual ~IHttpService() = default;

    // For the developer tools: the share of requests that fail, from 0 to 1, and milliseconds until an answer is told.
    // Large ones are spared: bundles have a share of their own.
    float DebugRequestFailRate = 0;
    float DebugSimulatedLatency = 0;

    // A copy of the service's own, to change and hand in.
    virtual HTTPRequestConfig GetBasicConfig() const = 0;

    // All return a request id. The callback runs once, unless the request is disposed. An empty answer is a message of
    // defaults, and a success.
    template <class TAnswer>
    int Post(std::string uri, const Message& message, ResultCallbackOf<TAnswer> callback,
        std::optional<HTTPRequestConfig> config = {}, RequestPriority priority = RequestPriority::High,
        ProgressCallback onProgress = {}) {
        return Send({.Uri = std::move(uri),
                        .Body = &message,
                        .Answer = &TAnswer::default_instance(),
                        .Config = std::move(config),
                        .Priority = priority,
                        .OnProgress = std::move(onProgress)},
            [callback = std::move(callback)](const Result<>& answer) {
                if (callback) callback(Result<TAnswer>(answer));
            });
    }
    template <class TAnswer>
    int Get(const std::string& uri, ResultCallbackOf<TAnswer> callback, const QueryData& queryData = {},
        std::optional<HTTPRequestConfig> config = {}, RequestPriority priority = RequestPriority::High) {
        return Send({.Uri = uri + GetQueryString(queryData),
                        .Answer = &TAnswer::default_instance(),
                        .Config = std::move(config),
                        .Priority = priority},
            [callback = std::move(callback)](const Result<>& answer) {
                if (callback) callback(Result<TAnswer>(answer));
            });
    }
    int GetBytes(std::string uri, ResultCallbackOf<std::string> callback, std::optional<HTTPRequestConfig> config = {},
        RequestPriority priority = RequestPriority::High, ProgressCallback onProgress = {}) {
        return Send({.Uri = std::move(uri),
                        .Config = std::move(config),
                        .Priority = priority,
                        .OnProgress = std::move(onProgress)},
            [callback = std::move(callback)](const Result<>& answer) {
                if (callback) callback(Result<std::string>(answer));
            });
    }
    // Nobody is called.
    virtual void DisposeRequest(int requestId) = 0;

protected:
    struct Request {
        std::string Uri;
        // Posted, or nothing for a GET.
        const Message* Body = nullptr;
        // What to read the answer as; nothing for plain bytes.
        const Message* Answer = nullptr;
        std::optional<HTTPRequestConfig> Config;
        RequestPriority Priority = RequestPriority::High;
        ProgressCallback OnProgress;
    };
    virtual int Send(Request request, ResultCallback callback) = 0;
    // "?a=1&b=two%20words", or nothing.
    static std::string GetQueryString(const QueryData& queryData);
};

class HTTPService final : public BaseService<HTTPServiceConfig>, public IHttpService {
public:
    class Exchange;

    // Error codes of failed answers; others are HTTP statuses, and 0 when no answer came.
    static constexpr int Undecodable = 1000, Broken = 2000, Aborted = 3000, TimedOut = 4000;

    HTTPRequestConfig GetBasicConfig() const override;
    void DisposeRequest(int requestId) override;

private:
    void Initialize() override;
    void DisposeOwned() override;
    int Send(Request request, ResultCallback callback) override;
    void StartNextPendingRequest();

    int _nextRequestId = 0;
    std::map<int, std::shared_ptr<Exchange>> _requests;
    // The most important first.
    std::vector<std::shared_ptr<Exchange>> _pendingRequests;
    int _activeRequests = 0;
};

}  // namespace Foundation
