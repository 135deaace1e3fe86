// Gathers what the client reports and sends it to the event gate, a few events at a time. What cannot be sent waits for
// a better connection. Off unless a configuration names a gate.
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
    // The first events of a run go alone: it may be a short one.
    int StartBatchingAfter = 50;
    int AnalyticsEventsBatchTimeoutMS = 10000;
    // Of errors: how much of the stack tells them apart, and how often one and all are reported in a run.
    int ShortStackCharCount = 300;
    int MaxUniqueErrorReporting = 100;
    int MaxLogsReporting = 5000;

    // On this run's server.
    std::string ClientGateUri() const;

private:
    std::string _clientGateUri;

    STAGE_DESCRIBE(AnalyticsServiceConfig, (BaseServiceConfig), EnableAnalyticsEmit, AnalyticsEventsBatchCapacity,
        StartBatchingAfter, AnalyticsEventsBatchTimeoutMS, ShortStackCharCount, MaxUniqueErrorReporting,
        MaxLogsReporting, _clientGateUri)
};

struct AnalyticsEventConfig {
    std::string EventName;
    // The members that it carries.
    std::vector<std::string> AnalyticsKeys;
    STAGE_DESCRIBE(AnalyticsEventConfig, (), EventName, AnalyticsKeys)
};

// assets/Analytics/events.json
class CommonAnalyticsConfig final : public stage::Asset {
public:
    // That every event carries.
    std::vector<std::string> AnalyticsKeys;
    std::vector<AnalyticsEventConfig> Events;
    // These tell how long it took from their intent to their end.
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
    // For a better time.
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
    // When they were intended, in seconds of real time. Nothing once they have ended.
    std::map<std::string, std::optional<double>> _watches;

    // Full batches. The first one may be on its way.
    std::deque<AnalyticsEvents> _waiting;
    bool _isSending = false;
    bool _isGateOpen = false;
};

}  // namespace Foundation
