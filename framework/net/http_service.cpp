/*
 * Queues requests by priority and limits how many run at once. Send registers an exchange under
 * its id, puts it in the queue and tries to start the first one waiting. A finished or cancelled
 * request comes back through DisposeRequest, which frees its slot and starts the next. `_requests`
 * holds both waiting and running requests, `_pendingRequests` only the waiting ones, and
 * `_activeRequests` counts the slots in use.
 */
#include "framework/net/http_service.h"

#include "framework/core/ab_testing_service.h"
#include "framework/logs/debugger.h"
#include "framework/net/client_version.h"
#include "framework/net/http_exchange.h"
#include "stage/core/stage.h"
#include "stage/net/web_cache.h"
#include "stage/system/format.h"
#include "stage/system/preferences.h"
#include "stage/system/random.h"
#include "stage/wire/address.h"

namespace Foundation {

STAGE_REGISTER(HTTPServiceConfig);

namespace {

constexpr int LeastRetryDelay = 20, LeastTimeout = 200, LeastBackoff = 1;

// Returns false for a value below the minimum, and the setters then keep the old value. A retry
// delay of 10 ms, for example, leaves RetryDelay unchanged.
bool Accept(const char* refusal, int value, int least) {
    Debugger::Assert(stage::Format(refusal, least), value >= least);
    return value >= least;
}

}  // namespace

// Replaces headers with the same key, so a key set here occurs once. Keys are compared exactly,
// including upper and lower case.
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

void HTTPService::Initialize() {
    const auto flags = GetService<ABTestingService>();
    auto& preferences = stage::Get<stage::Preferences>();
    constexpr const char* clearedFor = "lastHttpCacheClearVersion";
    const std::string& version = ClientVersionUtils::Version();
    // The version is stored when the cache is cleared, so this happens once per client version.
    // Without the flag service the cache is kept.
    if (flags && flags->FlagEnabled("clear_http_cache_flag", true) && preferences.GetString(clearedFor) != version) {
        preferences.SetString(clearedFor, version);
        stage::Get<stage::WebCache>().Clear();
    }
    const bool logsExceptions = flags && flags->FlagEnabled("log_tessel_errors");
    stage::Get<stage::Network>().SetLogLevel(logsExceptions ? stage::WebLogLevel::Exception : GetConfig().LogLevel);
    Debugger::Log(stage::Format("Initialized HTTP Service with max connections per server: {0}",
        GetConfig().RequestConfig.MaxConnectionPerServer));
}

void HTTPService::DisposeOwned() {
    // The map is emptied before the requests are disposed. A call of DisposeRequest from within
    // then finds nothing and can't start a waiting request.
    for (const auto& [id, request] : std::exchange(_requests, {})) request->Dispose();
    _pendingRequests.clear();
    BaseService::DisposeOwned();
}

// The numbers go through the setters, so a setting below its minimum leaves the default in place.
// Fields not listed here keep their defaults too.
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

// Returns an id even when nothing is sent. In those cases the callback has already run before the
// caller learns the id.
int HTTPService::Send(Request request, ResultCallback callback) {
    const int id = _nextRequestId++;
    const bool isLarge = request.Config && request.Config->IsLarge;
    if (!isLarge && DebugRequestFailRate > 0 && stage::Get<stage::Random>().Value() < DebugRequestFailRate) {
        callback(Result<>::Failure("Simulated Failure!"));
        return id;
    }
    if (IsDisposed() || !GetServiceResolver()) {
        callback(Result<>::Failure("the request was not sent: the HTTP service has ended"));
        return id;
    }
    if (!request.Config) {
        request.Config = GetBasicConfig();
        // Don't cache plain bytes. The caller stores them, and must be able to download a damaged file again.
        request.Config->DisableCache = !request.Answer;
    }
    const auto exchange = Exchange::Make(*this, id, std::move(request), std::move(callback));
    // Registered before it can start, because DisposeRequest finds requests by id in this map.
    _requests.emplace(id, exchange);
    // Finds the first request with a lower priority, so equal ones stay in order of arrival. A new
    // 2 in a queue of 3, 2, 1 goes just before the 1.
    const auto place = std::find_if(_pendingRequests.begin(), _pendingRequests.end(),
        [&](const auto& waiting) { return waiting->Priority() < exchange->Priority(); });
    _pendingRequests.insert(place, exchange);
    StartNextPendingRequest();
    return id;
}

void HTTPService::StartNextPendingRequest() {
    // At least one request may run, or a limit of zero would block the queue for good.
    const int limit = std::max(GetConfig().RequestConfig.MaxConnectionPerServer, 1);
    if (_pendingRequests.empty() || _activeRequests >= limit) return;
    const auto next = _pendingRequests.front();
    _pendingRequests.erase(_pendingRequests.begin());
    // The request leaves the queue and takes its slot before Send, so that a nested call can't
    // start it twice or exceed the limit.
    ++_activeRequests;
    next->Send();
}

void HTTPService::DisposeRequest(int requestId) {
    const auto found = _requests.find(requestId);
    // An unknown id is ignored, so a second call for the same request can't free its slot twice.
    if (found == _requests.end()) return;
    const auto request = found->second;
    _requests.erase(found);
    std::erase(_pendingRequests, request);
    request->Dispose();
    // A request that was still waiting never took a slot, so the count must not go down.
    if (!request->IsActive()) return;
    --_activeRequests;
    StartNextPendingRequest();
}

}  // namespace Foundation
