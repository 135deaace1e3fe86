#include "framework/core/operations_queue.h"

#include <deque>
#include <optional>
#include <stdexcept>

#include "framework/core/client.h"
#include "framework/core/timer_service.h"
#include "framework/logs/debugger.h"
#include "framework/logs/type_name.h"
#include "stage/core/log.h"

namespace Foundation {

namespace {

// Returns a short name for logs: "void Game::RoomFeature::Open(int)::<lambda()>" becomes "RoomFeature: Open, line 57".
std::string NameOf(const std::source_location& where) {
    std::string name = where.function_name();
    // Remove Clang's "(anonymous namespace)" first: the name is cut off at the first parenthesis, where the parameters
    // should begin.
    constexpr std::string_view Unnamed = "(anonymous namespace)::";
    for (auto at = name.find(Unnamed); at != std::string::npos; at = name.find(Unnamed)) name.erase(at, Unnamed.size());
    name.erase(std::min(name.find('('), name.size()));
    name.erase(0, name.rfind(' ') + 1);
    if (const std::size_t method = name.rfind("::"); method != std::string::npos && method > 0) {
        name.replace(method, 2, ": ");
        if (const std::size_t owner = name.rfind("::", method); owner != std::string::npos) name.erase(0, owner + 2);
    }
    return name + ", line " + std::to_string(where.line());
}

bool AreLogsForced() {
    const Client* client = Client::BaseInstance();
    return client && client->GetConfigResolver()->GetClientConfig().ForceEnableOperationQueueLogs;
}

}  // namespace

class OperationsQueue::Queue : public std::enable_shared_from_this<Queue> {
public:
    struct Step {
        Operation Body;
        const std::type_info* Receives = nullptr;
        Where Source;
        std::shared_ptr<Queue> Branch;
        std::string BranchName;
        bool RunInParallel = false;
        bool Optional = false;

        std::function<bool()> Condition;
        int DelayMS = 0;

        // The last result before this group of steps started. Keeps its data alive, because this step receives a
        // reference to it.
        Result<> Previous;
        bool Completed = false;

        std::string Name() const { return BranchName.empty() ? NameOf(Source) : "Branch: " + BranchName; }
    };
    using StepPtr = std::shared_ptr<Step>;

    void Add(Step step);
    void Run(std::string flowName);
    void Cancel();

    std::weak_ptr<Queue> Parent;
    std::string FlowName;
    bool LogsEnabled = AreLogsForced();
    ResultCallback OnQueueComplete;
    // Set if this queue is a step of another one. Tells the other queue that this one was cancelled.
    ResultCallback OnCanceled;
    stage::Event<> OnStarted;
    stage::Event<const Result<>&> OnOperationComplete;
    stage::Event<const Result<>&> OnComplete;

    // The result whose data is passed to the next group of steps. The steps of a group start together.
    Result<> LastResult;
    std::deque<StepPtr> Operations;

    int NextDelayMS = 0;
    bool SkipNext = false;
    std::function<bool()> NextCondition;

private:
    void StartGroups();
    void StartGroup();
    void Start(const StepPtr& step);
    void Execute(const StepPtr& step);
    void Guarded(const StepPtr& step, void (Queue::*action)(const StepPtr&));
    ResultCallback Completion(const StepPtr& step);
    void Report(const StepPtr& step, const Result<>& result);
    void Complete();
    void LogStep(const Step& step, const Result<>& result) const;
    void LogEnd() const;

    // Expires when the client that was running at the start of this queue quits. Nullopt if there was no client.
    std::optional<std::weak_ptr<const void>> _client;
    // Cancels the queue when the client quits. Steps that are never answered would otherwise keep everything that they
    // have captured in memory.
    stage::Subscription _clientQuits;
    Result<> _result;
    Result<> _previous;
    int _running = 0;
    bool _isStarting = false;
    bool _canceled = false;
    // Called by Cancel to end the delays and branches that are still running.
    std::vector<std::function<void()>> _onCancel;
};

void OperationsQueue::Queue::Add(Step step) {
    step.DelayMS = std::exchange(NextDelayMS, 0);
    step.Condition = std::exchange(NextCondition, {});
    if (std::exchange(SkipNext, false)) return;
    Operations.push_back(std::make_shared<Step>(std::move(step)));
}

void OperationsQueue::Queue::Run(std::string flowName) {
    if (const ResultCallback onCanceled = _canceled ? std::exchange(OnCanceled, {}) : nullptr)
        return onCanceled(_result);
    if (_running > 0 || _isStarting || _canceled) return;
    const auto self = shared_from_this();
    if (Client* const client = Client::BaseInstance()) {
        _client = client->Life();
        _clientQuits = client->OnClientQuit.Subscribe([this] {
            // If this queue is a step of another queue, don't report to the other queue: the end of the client cancels
            // both.
            OnCanceled = {};
            Cancel();
        });
    }
    FlowName = std::move(flowName);
    OnStarted.Raise();
    if (Operations.empty()) return Complete();
    StartGroups();
}

// Steps often call back before they return. This loop then starts the next group, so that a long queue doesn't need a
// deep stack.
void OperationsQueue::Queue::StartGroups() {
    _isStarting = true;
    do StartGroup();
    while (_running == 0 && !_canceled && _result.Success() && !Operations.empty());
    _isStarting = false;
    if (_running == 0 && !_canceled) Complete();
}

void OperationsQueue::Queue::StartGroup() {
    _previous = LastResult;
    do {
        const StepPtr step = std::move(Operations.front());
        Operations.pop_front();
        ++_running;
        Guarded(step, &Queue::Start);
    } while (!Operations.empty() && Operations.front()->RunInParallel);
}

void OperationsQueue::Queue::Start(const StepPtr& step) {
    step->Previous = _previous;
    if (step->DelayMS < 1) return Execute(step);
    const Client* client = Client::BaseInstance();
    if (!client)
        throw std::logic_error("an operation with a delay can't start: no client is running, so there are no timers");
    const TimerPtr timer = client->GetServiceResolver()->Require<ITimerService>()->StartTimerMs(step->DelayMS,
        stage::InAnyCase([self = shared_from_this(), step] { self->Guarded(step, &Queue::Execute); }),
        TimeMode::RealTime);
    _onCancel.push_back([timer = std::weak_ptr(timer)] {
        if (const TimerPtr running = timer.lock()) running->StopTimer();
    });
}

void OperationsQueue::Queue::Execute(const StepPtr& step) {
    if (step->Condition && !step->Condition()) return Report(step, {});
    if (const auto branch = std::exchange(step->Branch, nullptr)) {
        branch->OnQueueComplete = branch->OnCanceled = Completion(step);
        _onCancel.push_back([running = std::weak_ptr(branch)] {
            if (const auto queue = running.lock()) queue->Cancel();
        });
        return branch->Run(step->BranchName);
    }
    // Remove the body from the step. Code that the body starts may store the callback, and the callback holds the step.
    // If the step still held the body, they could keep each other alive.
    const Operation body = std::exchange(step->Body, {});
    const Result<>& previous = step->Previous;
    if (!step->Receives) return body(nullptr, Completion(step));
    if (!previous.DataType() || *previous.DataType() != *step->Receives)
        return Report(
            step, Result<>::Failure(step->Name() + " failed casting to Result<" + SimpleName(*step->Receives) + ">!"));
    if (!previous.Data()) {
        Result<> failed = previous;
        failed.SetFailure(
            step->Name() + " is expecting to receive " + SimpleName(*step->Receives) + " but it is null!");
        return Report(step, failed);
    }
    body(previous.Data(), Completion(step));
}

void OperationsQueue::Queue::Guarded(const StepPtr& step, void (Queue::*action)(const StepPtr&)) {
    try {
        (this->*action)(step);
    } catch (...) {
        Debugger::LogException(step->Name());
        if (!step->Completed)
            Report(
                step, Result<>::Failure("Exception while executing operation:\n" + stage::DescribeCurrentException()));
    }
}

ResultCallback OperationsQueue::Queue::Completion(const StepPtr& step) {
    return [self = shared_from_this(), step](const Result<>& result) { self->Report(step, result); };
}

void OperationsQueue::Queue::Report(const StepPtr& step, const Result<>& result) {
    if (std::exchange(step->Completed, true)) return Debugger::LogError(step->Name() + " was already completed!");
    if (_canceled) return;
    const auto self = shared_from_this();
    if (_client && _client->expired()) return Cancel();
    LogStep(*step, result);
    LastResult = result;
    if (step->Optional) LastResult.SetSuccess(true);
    _result.AddResult(LastResult);
    OnOperationComplete.Raise(LastResult);

    if (--_running > 0 || _isStarting || _canceled) return;
    if (_result.Success() && !Operations.empty()) StartGroups();
    else Complete();
}

void OperationsQueue::Queue::Cancel() {
    if (std::exchange(_canceled, true)) return;
    const auto self = shared_from_this();
    _result.SetCanceled("Operation queue was canceled manually");
    for (const auto& end : std::exchange(_onCancel, {})) end();
    Complete();
}

void OperationsQueue::Queue::Complete() {
    LogEnd();
    const ResultCallback onQueueComplete = std::exchange(OnQueueComplete, {});
    const ResultCallback onCanceled = std::exchange(OnCanceled, {});
    Operations.clear();
    _onCancel.clear();
    _clientQuits.End();
    // Copy the result: a callback may close the screen that owns this queue. That cancels the queue, which changes
    // `_result`.
    const Result<> result = _result;
    if (!_canceled) {
        try {
            if (onQueueComplete) onQueueComplete(result);
        } catch (...) {
            Debugger::LogException("[OperationsQueue] callback at the end of flow '" + FlowName + "'");
        }
        OnComplete.Raise(result);
    } else if (onCanceled) {
        onCanceled(result);
    }
    OnStarted.Clear();
    OnOperationComplete.Clear();
    OnComplete.Clear();
}

void OperationsQueue::Queue::LogStep(const Step& step, const Result<>& result) const {
    if (result.Failed())
        Debugger::LogError("[OperationsQueue] operation '" + step.Name() + "' failed", result.ToString());
    else if (LogsEnabled) Debugger::Log("[OperationsQueue] operation '" + step.Name() + "' success", result.ToString());
}

void OperationsQueue::Queue::LogEnd() const {
    if (_result.Success() || _canceled) {
        if (LogsEnabled) Debugger::Log("[OperationsQueue] flow '" + FlowName + "' finished", _result.ToString());
        return;
    }
    const std::string message = "[OperationsQueue] flow '" + FlowName + "' failed";
    if (LogsEnabled) Debugger::LogError(message, _result.ToString());
    else Debugger::Log(message, _result.ToString());
}

OperationsQueue::OperationsQueue() : _queue(std::make_shared<Queue>()) {}

void OperationsQueue::SetInitialResult(Result<> result) { _queue->LastResult = std::move(result); }

void OperationsQueue::AddStep(
    Operation operation, const std::type_info* receives, bool runInParallel, bool optional, Where where) {
    _queue->Add({.Body = std::move(operation),
        .Receives = receives,
        .Source = where,
        .RunInParallel = runInParallel,
        .Optional = optional});
}

OperationsQueue& OperationsQueue::Add(const OperationsQueue& queue, std::string flowName, bool runInParallel) {
    _queue->Add({.Branch = queue._queue, .BranchName = std::move(flowName), .RunInParallel = runInParallel});
    return *this;
}

OperationsQueue OperationsQueue::Branch(std::string flowName, bool runInParallel) {
    OperationsQueue branch;
    branch._queue->Parent = _queue;
    branch._queue->LogsEnabled = _queue->LogsEnabled;
    Add(branch, std::move(flowName), runInParallel);
    return branch;
}

OperationsQueue& OperationsQueue::SkipNext(bool skip) {
    _queue->SkipNext = skip;
    return *this;
}

OperationsQueue& OperationsQueue::SetNextCondition(std::function<bool()> condition) {
    _queue->NextCondition = std::move(condition);
    return *this;
}

OperationsQueue& OperationsQueue::WaitMS(int milliseconds) {
    _queue->NextDelayMS = milliseconds;
    return *this;
}

OperationsQueue OperationsQueue::Finally(ResultCallback onQueueComplete) {
    _queue->OnQueueComplete = std::move(onQueueComplete);
    const auto parent = _queue->Parent.lock();
    return parent ? OperationsQueue(parent) : *this;
}

OperationsQueue& OperationsQueue::EnableLogs() {
    _queue->LogsEnabled = true;
    return *this;
}

OperationsQueue& OperationsQueue::Run(std::string flowName) {
    _queue->Run(std::move(flowName));
    return *this;
}

void OperationsQueue::Cancel() { _queue->Cancel(); }

int OperationsQueue::OperationsCount() const { return static_cast<int>(_queue->Operations.size()); }
const std::string& OperationsQueue::FlowName() const { return _queue->FlowName; }

stage::Event<>& OperationsQueue::OnOperationQueueStartedEvent() const { return _queue->OnStarted; }
stage::Event<const Result<>&>& OperationsQueue::OnOperationCompleteEvent() const { return _queue->OnOperationComplete; }
stage::Event<const Result<>&>& OperationsQueue::OnOperationQueueCompleteEvent() const { return _queue->OnComplete; }

}  // namespace Foundation
