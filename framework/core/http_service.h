// Web requests, a few at a time, the urgent ones first.
//
//     http->Post<pellavo::ContactResponse>(address, request, [this](const auto& answer) { Thank(answer); });
//     http->GetBytes(address, [this](const Result<std::string>& picture) { Show(picture); });
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "framework/core/result.h"
#include "stage/core/describe.h"

namespace google::protobuf {
class Message;
}

namespace Foundation {

enum class RequestPriority { Low, High };
BOOST_DESCRIBE_ENUM(RequestPriority, Low, High)

// How messages travel. All but JSON are their plain bytes.
enum class HTTPDataFormats { JSON, Bytes, RawData, MsgPack };
BOOST_DESCRIBE_ENUM(HTTPDataFormats, JSON, Bytes, RawData, MsgPack)

struct Header {
    std::string Key;
    std::string Value;
    BOOST_DESCRIBE_CLASS(Header, (), (Key, Value), (), ())
};

// What one request may differ in. Times are in milliseconds.
class HTTPRequestConfig {
public:
    HTTPDataFormats HttpDataFormat = HTTPDataFormats::JSON;
    // Of two with the same name, the later one counts.
    std::vector<Header> Headers;
    // How many requests run at once. Only the service's own value counts.
    int MaxConnectionPerServer = 6;
    int RetryCount = 0;
    // Each wait before another try is this many times as long.
    int Backoff = 1;
    int RetryDelay = 20;
    // For how long the server may be silent.
    int TimeoutMS = 200;
    bool DisableCache = false;
    // Off for requests that may well fail.
    bool PrintError = true;

    // Too small a value is refused, with a line in the log. Files are trusted.
    void SetRetryCount(int count);
    void SetBackoff(int factor);
    void SetRetryDelay(int milliseconds);
    void SetTimeoutMS(int milliseconds);

    BOOST_DESCRIBE_CLASS(HTTPRequestConfig, (),
                         (HttpDataFormat, Headers, MaxConnectionPerServer, RetryCount, Backoff, RetryDelay, TimeoutMS,
                          DisableCache, PrintError),
                         (), ())
};

struct APIProgress {
    float Progress = 0;  // from 0 to 1
};

struct HTTPRequestOptions {
    // The basic one unless given.
    std::optional<HTTPRequestConfig> Config;
    RequestPriority Priority = RequestPriority::Low;
    std::function<void(const APIProgress& progress)> OnProgress;
};

class IHttpService {
public:
    using Message = google::protobuf::Message;
    using Query = std::vector<std::pair<std::string, std::string>>;

    virtual ~IHttpService() = default;

    // A copy of the service's own, to be changed for one request.
    virtual HTTPRequestConfig GetBasicConfig() const = 0;

    // All return the request's id. The callback runs once, whatever happens, unless the request is disposed.
    template <class T>
    int Post(const std::string& uri, const Message& message, ResultCallbackOf<T> callback,
             HTTPRequestOptions options = {}) {
        return Start(uri, &message, &T::default_instance(), Untyped<T>(std::move(callback)), std::move(options));
    }
    template <class T>
    int Get(const std::string& uri, const Query& queryData, ResultCallbackOf<T> callback,
            HTTPRequestOptions options = {}) {
        return Start(WithQuery(uri, queryData), nullptr, &T::default_instance(), Untyped<T>(std::move(callback)),
                     std::move(options));
    }
    // As they come, whatever the configuration's format.
    int GetBytes(const std::string& uri, ResultCallbackOf<std::string> callback, HTTPRequestOptions options = {});

    // Nobody is called.
    virtual void DisposeRequest(int requestId) = 0;

    // For the developer tools: the share of requests that fail, from 0 to 1, and milliseconds until an answer is told.
    float DebugRequestFailRate = 0;
    float DebugSimulatedLatency = 0;

protected:
    // Without a message it is a GET. Without an expected type the answer holds the bytes as a std::string.
    virtual int Start(const std::string& uri, const Message* message, const Message* expected, ResultCallback callback,
                      HTTPRequestOptions options) = 0;

private:
    static std::string WithQuery(const std::string& uri, const Query& queryData);
    template <class T>
    static ResultCallback Untyped(ResultCallbackOf<T> callback) {
        if (!callback) return {};
        return [callback = std::move(callback)](const Result<>& answer) { callback(Result<T>(answer)); };
    }
};

}  // namespace Foundation
