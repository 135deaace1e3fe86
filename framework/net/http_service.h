// Sends requests over HTTP: sign-in, inbox, leaderboards, downloads. Only a few requests run at the same time, and
// important ones go first.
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
#include "stage/core/late_callback.h"
#include "stage/net/network.h"

namespace google::protobuf {
class Message;
}

namespace Foundation {

// MsgPack sends the same data as Bytes, with another content type.
enum class HTTPDataFormats { JSON, Bytes, RawData, MsgPack };
BOOST_DESCRIBE_ENUM(HTTPDataFormats, JSON, Bytes, RawData, MsgPack)

enum class RequestPriority { Low, High };
BOOST_DESCRIBE_ENUM(RequestPriority, Low, High)

struct Header {
    std::string Key, Value;
    STAGE_DESCRIBE(Header, (), Key, Value)
};

// The settings of a request. Each request has its own copy.
struct HTTPRequestConfig {
    static constexpr int HarmlessRetries = 2;

    HTTPDataFormats HttpDataFormat = HTTPDataFormats::JSON;
    std::vector<Header> Headers;
    int MaxConnectionPerServer = 6;
    int RetryCount = 0;
    // The factor by which the delay grows after each attempt.
    int Backoff = 1;
    int RetryDelay = 20;
    // The time limit in milliseconds. It applies to the time without any progress or, for requests of the kind Tessel,
    // to the time until the whole answer has arrived.
    int TimeoutMS = 200;
    bool DisableCache = false;
    bool PrintError = true;
    // Whether the answer is large. A large answer may take as long as it needs, provided that data keeps arriving.
    bool IsLarge = false;
    // Whether the request may be repeated after a timeout. Requests of the kind Tessel ignore this setting, and may
    // always be repeated.
    bool RetriesAfterTimeout = true;

    void SetHeader(const std::string& key, std::string value);
    // If a value is below its minimum, these functions log an error and keep the old value.
    void SetRetryCount(int count);
    void SetRetryDelay(int milliseconds);
    void SetTimeoutMS(int milliseconds);
    void SetBackoff(int factor);
    // Returns a copy that allows three attempts. Use it only for requests that can reach the server twice without harm,
    // such as downloads.
    HTTPRequestConfig Repeatable() const;

    STAGE_DESCRIBE(HTTPRequestConfig, (), HttpDataFormat, Headers, MaxConnectionPerServer, RetryCount, Backoff,
        RetryDelay, TimeoutMS, DisableCache, PrintError)
};

// The two kinds of requests. EngineWebRequest limits the time without any progress, and never repeats a request whose
// answer can't be decoded. Tessel limits the time for the whole answer, and may repeat a request after any failure.
// Both repeat a request `RetryCount` times at most.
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

    // Set by the developer tools: the share of requests that fail on purpose, from 0 to 1, and the delay of answers in
    // milliseconds. Large requests aren't affected.
    float DebugRequestFailRate = 0;
    float DebugSimulatedLatency = 0;

    // Returns a copy of the service's own settings. The caller can change this copy and pass it with a request.
    virtual HTTPRequestConfig GetBasicConfig() const = 0;

    // Post, Get and GetBytes return the id of the request. The callback is called once, unless the request is disposed.
    // An empty answer is a success: a message in which all fields have their defaults.
    template <class TAnswer>
    int Post(std::string uri, const Message& message, stage::LateCallback<const Result<TAnswer>&> callback,
        std::optional<HTTPRequestConfig> config = {}, RequestPriority priority = RequestPriority::High,
        stage::LateCallback<float> onProgress = {}) {
        return Send({.Uri = std::move(uri),
                        .Body = &message,
                        .Answer = &TAnswer::default_instance(),
                        .Config = std::move(config),
                        .Priority = priority,
                        .OnProgress = std::move(onProgress)},
            [callback = callback.Take()](const Result<>& answer) {
                if (callback) callback(Result<TAnswer>(answer));
            });
    }
    template <class TAnswer>
    int Get(const std::string& uri, stage::LateCallback<const Result<TAnswer>&> callback,
        const QueryData& queryData = {}, std::optional<HTTPRequestConfig> config = {},
        RequestPriority priority = RequestPriority::High) {
        return Send({.Uri = uri + GetQueryString(queryData),
                        .Answer = &TAnswer::default_instance(),
                        .Config = std::move(config),
                        .Priority = priority},
            [callback = callback.Take()](const Result<>& answer) {
                if (callback) callback(Result<TAnswer>(answer));
            });
    }
    int GetBytes(std::string uri, stage::LateCallback<const Result<std::string>&> callback,
        std::optional<HTTPRequestConfig> config = {}, RequestPriority priority = RequestPriority::High,
        stage::LateCallback<float> onProgress = {}) {
        return Send({.Uri = std::move(uri),
                        .Config = std::move(config),
                        .Priority = priority,
                        .OnProgress = std::move(onProgress)},
            [callback = callback.Take()](const Result<>& answer) {
                if (callback) callback(Result<std::string>(answer));
            });
    }
    // Ends a request without calling back.
    virtual void DisposeRequest(int requestId) = 0;

protected:
    struct Request {
        std::string Uri;
        // The message to post. Null for a GET request.
        const Message* Body = nullptr;
        // The type of the answer. Null for plain bytes.
        const Message* Answer = nullptr;
        std::optional<HTTPRequestConfig> Config;
        RequestPriority Priority = RequestPriority::High;
        ProgressCallback OnProgress;
    };
    virtual int Send(Request request, ResultCallback callback) = 0;
    // Returns "?a=1&b=two%20words", for example. Empty without any data.
    static std::string GetQueryString(const QueryData& queryData);
};

class HTTPService final : public BaseService<HTTPServiceConfig>, public IHttpService {
public:
    class Exchange;

    // Error codes of failed requests. All other codes are HTTP statuses, or 0 if there was no answer.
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
    // Requests that haven't been sent yet, the most important first.
    std::vector<std::shared_ptr<Exchange>> _pendingRequests;
    int _activeRequests = 0;
};

}  // namespace Foundation
