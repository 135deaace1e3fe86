// Collects analytics events and sends them to the server in batches. Batches that can't be sent are stored and sent
// later. Disabled unless the configuration sets EnableAnalyticsEmit.
#pragma once

#include <deque>
#include <map>

#include "framework/core/base_service.h"
#include "framework/core/timer_service.h"
#include "framework/platform/analytics/error_reports.h"
#include "framework/platform/analytics/lost_batches.h"

namespace Foundation {

class AnalyticsServiceConfig final : public BaseServiceConfig {
public:
    bool EnableAnalyticsEmit = false;
    int AnalyticsEventsBatchCapacity = 10;
    // The first events of a session are sent one by one, because it may be a short session.
    int StartBatchingAfter = 50;
    int AnalyticsEventsBatchTimeoutMS = 10000;
    // How many characters of the stack trace are compared to recognize a repeated error.
    int ShortStackCharCount = 300;
    // If the same error occurs this often in a session, it is no longer reported.
    int MaxUniqueErrorReporting = 100;
    // Limits how many errors are reported in a session and, separately, how many other logs.
    int MaxLogsReporting = 5000;

    // Returns the address to which events are sent, on the server of the current environment.
    std::string ClientGateUri() const;

private:
    std::string _clientGateUri;

    STAGE_DESCRIBE(AnalyticsServiceConfig, (BaseServiceConfig), EnableAnalyticsEmit, AnalyticsEventsBatchCapacity,
        StartBatchingAfter, AnalyticsEventsBatchTimeoutMS, ShortStackCharCount, MaxUniqueErrorReporting,
        MaxLogsReporting, _clientGateUri)
};

struct AnalyticsEventConfig {
    std::string EventName;
    // The keys of the values in this event, in addition to those that all events have.
    std::vector<std::string> AnalyticsKeys;
    STAGE_DESCRIBE(AnalyticsEventConfig, (), EventName, AnalyticsKeys)
};

// The content of assets/Analytics/events.json.
class CommonAnalyticsConfig final : public stage::Asset {
public:
    // The keys of the values that all events contain.
    std::vector<std::string> AnalyticsKeys;
    std::vector<AnalyticsEventConfig> Events;
    // The names of events that report a duration: the time since the last `intent` event of the same name.
    std::vector<std::string> EventsWithDuration;
    int MaxDurationMS = 30000;
    std::vector<std::string> KnownIssues;
    STAGE_DESCRIBE(CommonAnalyticsConfig, (), AnalyticsKeys, Events, EventsWithDuration, MaxDurationMS, KnownIssues)
};

class AnalyticService final : public BaseService<AnalyticsServiceConfig>, public IAnalyticsService {
public:
    AnalyticService();
    ~AnalyticService() override;

    using IAnalyticsService::Emit;
    void Emit(const std::string& name, EventCategory category, AnalyticsFields fields) override;
    void AddMembers(const std::vector<AnalyticsMember>& members) override;
    void StartAnalytics() override;

private:
    void Initialize() override;
    void OnDispose() override;

    void Add(const std::string& name, EventCategory category, AnalyticsFields fields);
    void AddDuration(const std::string& name, EventCategory category, AnalyticsFields& fields);
    void Inject(AnalyticsEvent& event, const std::vector<std::string>& keys) const;
    void OnLog(const LogMessage& log);
    void OnQuit();

    void EmitAggregatedEvents();
    void SendNext();
    void Send(const AnalyticsEvents& events, bool isRestored, std::function<void(bool isAccepted)> onAnswer);
    // Stores all events that haven't been sent, for a later attempt.
    void StoreWaiting();

    std::shared_ptr<const CommonAnalyticsConfig> _common;
    std::map<std::string, const AnalyticsEventConfig*> _eventConfigs;
    std::map<std::string, AnalyticsMember> _members;
    std::unique_ptr<AnalyticsLocalSave> _lost;
    std::unique_ptr<ClientErrorReports> _errors;

    AnalyticsEvents _batch;
    std::size_t _batchCapacity = 1;
    int _eventId = 1;
    bool _isStarted = false;
    TimerPtr _batchTimer;
    // The times at which events with a duration began, in seconds of real time. Nullopt for events that have ended.
    std::map<std::string, std::optional<double>> _watches;

    // Batches that haven't been sent. The first one may be on its way to the server.
    std::deque<AnalyticsEvents> _waiting;
    bool _isSending = false;
    bool _isGateOpen = false;
};

}  // namespace Foundation
