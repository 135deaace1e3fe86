// A request of HTTPService, with all its attempts. There are two kinds, which differ in their time limits, in the
// failures after which they try again, and in their error messages.
#pragma once

#include "framework/core/timer_service.h"
#include "framework/net/http_service.h"
#include "stage/net/web_request.h"

namespace Foundation {

class IProtoSerializer;

class HTTPService::Exchange : public std::enable_shared_from_this<Exchange> {
public:
    // Creates a request of the kind that the setting HTTPMethod names. Large requests are always of the kind
    // EngineWebRequest.
    static std::shared_ptr<Exchange> Make(HTTPService& service, int id, Request request, ResultCallback callback);
    Exchange(HTTPService& service, int id, Request request, ResultCallback callback);
    virtual ~Exchange() = default;

    int Id() const { return _id; }
    RequestPriority Priority() const { return _priority; }
    bool IsActive() const { return _isActive; }

    void Send();
    virtual void Dispose();

protected:
    virtual const char* LogName() const = 0;
    // Called before each attempt is sent.
    virtual void Prepare(stage::WebRequest& web) = 0;
    virtual void OnProgress() {}
    // Returns the result of an attempt that has ended.
    virtual Result<> ToResult(const stage::WebRequest& web) = 0;
    virtual bool ShouldRetry(const Result<>& failure) const = 0;

    Result<> Decode(const std::string& data) const;

    const std::string& Uri() const { return _uri; }
    const HTTPRequestConfig& Config() const { return _config; }
    ITimerService& Timers() const { return *_timers; }
    void AbortAttempt();

private:
    void Encode(const Message& message);
    void OnComplete();
    bool TryRetry();
    void Deliver(const Result<>& answer);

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
    TimerPtr _retryTimer;
    bool _isActive = false, _isDisposed = false;
};

}  // namespace Foundation
