/*
 * Gathers analytics events, fills in their properties and passes them to the server in batches.
 * Emit and OnLog both go through Add, which appends to `_batch`. A full batch, or the recurring
 * timer, moves it to `_waiting`, and SendNext then posts one batch after another, each answer
 * starting the next. Batches that are refused, or still unsent when there is no connection or the
 * client ends, go to `_lost`. `_common` is set only if analytics are enabled, so Emit and
 * StartAnalytics test it before they touch the other members.
 */
#include "framework/platform/analytics/analytic_service.h"

#include "framework/core/ab_testing_service.h"
#include "framework/core/client.h"
#include "framework/core/mono_service.h"
#include "framework/logs/debugger.h"
#include "framework/logs/logger_service.h"
#include "framework/net/bootstrap_loader.h"
#include "framework/net/http_service.h"
#include "framework/net/internet_connection_service.h"
#include "protocol/cmdDataBiEvent.pb.h"
#include "stage/assets/assets.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/system/format.h"

namespace Foundation {

STAGE_REGISTER(AnalyticsServiceConfig);
STAGE_REGISTER(CommonAnalyticsConfig);

namespace {

// The number of events in a batch if all logs are sent. It is large, because there are many logs.
constexpr std::size_t CapacityForAllLogs = 50;

// The minimum of 1 also keeps a negative setting from turning into a huge unsigned capacity that
// no batch would ever reach.
std::size_t Capacity(int configured) { return static_cast<std::size_t>(std::max(configured, 1)); }

}  // namespace

std::string AnalyticsServiceConfig::ClientGateUri() const { return BootstrapLoader::RebaseToEvents(_clientGateUri); }

AnalyticService::AnalyticService() = default;
AnalyticService::~AnalyticService() = default;

void AnalyticService::Initialize() {
    if (!GetConfig().EnableAnalyticsEmit) return;
    _common = stage::Get<stage::Assets>().Load<CommonAnalyticsConfig>("Analytics/events");
    // An empty configuration replaces a missing asset, because a null `_common` means that
    // analytics are disabled.
    if (!_common) _common = std::make_shared<const CommonAnalyticsConfig>();
    // The map points into `_common->Events`, so `_common` must not be replaced while the map is in
    // use. If a name occurs twice, emplace keeps the first entry.
    for (const AnalyticsEventConfig& event : _common->Events) _eventConfigs.emplace(event.EventName, &event);
    _lost = std::make_unique<AnalyticsLocalSave>();
    _errors = std::make_unique<ClientErrorReports>(GetConfig(), _common->KnownIssues);
    if (Client* client = Client::BaseInstance()) Keep(client->OnClientQuit.Subscribe([this] { OnQuit(); }));
}

void AnalyticService::AddMembers(const std::vector<AnalyticsMember>& members) {
    for (const AnalyticsMember& member : members) _members.insert_or_assign(member.Key, member);
}

void AnalyticService::StartAnalytics() {
    // `_common` is tested first, so a call while analytics are disabled doesn't mark the service
    // as started. A second call returns here and can't subscribe twice.
    if (!_common || std::exchange(_isStarted, true)) return;
    const auto flags = GetService<ABTestingService>();
    // A capacity other than 1 set here also turns off the later switch in Add, which looks for a
    // capacity of exactly 1.
    if (flags && flags->FlagEnabled("send_all_logs", true)) _batchCapacity = CapacityForAllLogs;
    else if (GetConfig().StartBatchingAfter < 1) _batchCapacity = Capacity(GetConfig().AnalyticsEventsBatchCapacity);

    // Sends a batch that fills too slowly. The setting is in milliseconds and the timer takes
    // seconds: 10000 becomes 10.0.
    _batchTimer = GetTimerService()->StartRecurringTimer(GetConfig().AnalyticsEventsBatchTimeoutMS / 1000.0,
        WhileAlive([this] { EmitAggregatedEvents(); }), false, {}, TimeMode::RealTime);
    if (const auto logger = GetService<LoggerService>()) {
        Keep(logger->OnLogErrorReceivedEvent.Subscribe([this](const LogMessage& log) { OnLog(log); }));
        Keep(logger->OnLogExceptionReceivedEvent.Subscribe([this](const LogMessage& log) { OnLog(log); }));
    }
    Keep(GetMonoService()->OnApplicationPauseEvent.Subscribe([this](bool isPaused) {
        Emit(isPaused ? EventName::app_deactivated : EventName::app_activated, EventCategory::completed);
    }));
    // Events emitted before the start have only been collected in `_batch`. This one comes after
    // `_isStarted` is set, so with a capacity of 1 it sends them along with itself.
    Emit(EventName::app_start, EventCategory::completed);
}

void AnalyticService::Emit(const std::string& name, EventCategory category, AnalyticsFields fields) {
    if (!_common || IsDisposed()) return;
    Add(name, category, std::move(fields));
    // Another event has come between, so the same error may be reported again. OnLog calls Add
    // directly, because a reported error must not clear its own hash.
    _errors->ForgetLast();
}

void AnalyticService::OnLog(const LogMessage& log) {
    if (auto fields = _errors->Report(log))
        Add(stage::EnumName(EventName::client_exception), EventCategory::failed, std::move(*fields));
}

void AnalyticService::Add(const std::string& name, EventCategory category, AnalyticsFields fields) {
    AddDuration(name, category, fields);
    AnalyticsEvent event{.Name = name, .EventId = _eventId++};
    // With the defaults, events 1 to 49 are sent one by one. Event 50 raises the capacity to 10
    // before it is added, so it already waits for others.
    if (event.EventId >= GetConfig().StartBatchingAfter && _batchCapacity == 1)
        _batchCapacity = Capacity(GetConfig().AnalyticsEventsBatchCapacity);
    event.Properties = {{"event_name", name}, {"event_id", std::to_string(event.EventId)},
        {"event_category", stage::EnumName(category)},
        {"event_elapsed_time", stage::Format("{0:0.###}", stage::Get<stage::Clock>().Time())}};
    for (auto& [key, value] : fields) event.Properties.emplace_back(key, std::move(value));

    // Inject skips keys that are already present. The fields passed by the caller therefore win
    // over members, and common keys come before those of the event. Without a configuration of its
    // own, the event is still sent, with the common keys.
    Inject(event, _common->AnalyticsKeys);
    if (const auto config = _eventConfigs.find(name); config != _eventConfigs.end())
        Inject(event, config->second->AnalyticsKeys);
    else Debugger::LogError("There is no analytics config", "name is " + name);

    _batch.push_back(std::move(event));
    if (_isStarted && _batch.size() >= _batchCapacity) EmitAggregatedEvents();
}

void AnalyticService::AddDuration(const std::string& name, EventCategory category, AnalyticsFields& fields) {
    const auto& names = _common->EventsWithDuration;
    if (std::find(names.begin(), names.end(), name) == names.end()) return;
    const double now = stage::Get<stage::Clock>().RealTime();
    // The `intent` event itself gets no duration. It only starts the watch, or restarts one that
    // is still running.
    if (category == EventCategory::intent) {
        _watches[name] = now;
        return;
    }
    const auto begin = _watches.find(name);
    if (begin == _watches.end()) return;
    // The duration is the time since the last `intent` event of this name. Only the first event after the `intent`
    // reports it. Later ones report 0, until there is another `intent`.
    const auto elapsed = static_cast<std::int64_t>((now - std::exchange(begin->second, {}).value_or(now)) * 1000);
    // An `intent` at 12.0 s and the next event at 14.5 s give 2500. A longer wait is cut to
    // MaxDurationMS.
    fields["duration"] = std::to_string(std::min<std::int64_t>(elapsed, _common->MaxDurationMS));
}

void AnalyticService::Inject(AnalyticsEvent& event, const std::vector<std::string>& keys) const {
    for (const std::string& key : keys) {
        const auto isSame = [&](const auto& property) { return property.first == key; };
        if (std::any_of(event.Properties.begin(), event.Properties.end(), isSame)) continue;
        const auto member = _members.find(key);
        if (member == _members.end()) continue;
        // A member is read when the event is added, not when it is sent. If it has no value now,
        // the key is left out.
        if (auto value = member->second.Read()) event.Properties.emplace_back(key, std::move(*value));
    }
}

void AnalyticService::EmitAggregatedEvents() {
    if (_batch.empty()) return;
    _waiting.push_back(std::exchange(_batch, {}));
    SendNext();
}

// Sends one batch at a time, so that the player's own requests don't have to wait behind reports. Stored batches are
// sent last, and only after the server has accepted a new one.
void AnalyticService::SendNext() {
    // The answer to the current request calls SendNext again, so a batch that is queued meanwhile
    // isn't forgotten.
    if (_isSending) return;
    if (!GetService<InternetConnectionService>()->IsConnected()) return StoreWaiting();
    if (!_waiting.empty())
        return Send(_waiting.front(), false, [this](bool isAccepted) {
            // The batch stays at the front until it is accepted, so a refusal stores it with the
            // others. The closed gate then ends the chain: the SendNext after this answer finds
            // nothing waiting and doesn't try stored batches.
            _isGateOpen = isAccepted;
            if (!isAccepted) StoreWaiting();
            else if (!_waiting.empty()) _waiting.pop_front();
        });
    // The id is captured because storing more batches can drop the oldest one before the answer
    // arrives.
    if (_isGateOpen && _lost->HasRestoredAnalytics())
        Send(_lost->FirstBatch(), true, [this, id = _lost->FirstBatchId()](bool isAccepted) {
            _isGateOpen = isAccepted;
            if (isAccepted) _lost->DeleteBatch(id);
        });
}

void AnalyticService::Send(const AnalyticsEvents& events, bool isRestored, std::function<void(bool)> onAnswer) {
    _isSending = true;
    pellavo::BiEventRequest request;
    request.set_isrestored(isRestored);
    // The events are turned into text before Send returns, so the reference to the batch isn't
    // needed while the request is under way.
    for (const AnalyticsEvent& event : events) request.add_events(event.ToJsonText());
    const auto http = GetHTTPService();
    HTTPRequestConfig config = http->GetBasicConfig();
    config.PrintError = false;
    http->Post<pellavo::BiEventResponse>(GetConfig().ClientGateUri(), request,
        WhileAlive([this, onAnswer = std::move(onAnswer)](const Result<>& answer) {
            // Must be cleared before SendNext, which otherwise returns at once and leaves the
            // remaining batches waiting.
            _isSending = false;
            onAnswer(answer.Success());
            SendNext();
        }),
        std::move(config), RequestPriority::Low);
}

void AnalyticService::OnQuit() {
    // Store the events for the next session instead of sending them: the client ends before the server can answer.
    _isStarted = false;
    // Because `_isStarted` is false, Add only collects this event, and StoreWaiting saves it with
    // the rest.
    Emit(EventName::disconnected, EventCategory::completed, {{"type", "client initiated"}});
    StoreWaiting();
}

void AnalyticService::StoreWaiting() {
    // The unfinished batch goes to the end, which keeps the events in order. `_lost` is null if
    // analytics are disabled.
    if (!_batch.empty()) _waiting.push_back(std::exchange(_batch, {}));
    if (_lost) _lost->SaveBatches(std::exchange(_waiting, {}));
}

void AnalyticService::OnDispose() {
    if (_batchTimer) _batchTimer->StopTimer();
    StoreWaiting();
}

}  // namespace Foundation
