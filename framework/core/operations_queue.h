// Asynchronous steps, one after another or side by side, with one merged result at the end.
//
//     CreateOperationQueue()                           // of a controller: it is cancelled when the controller ends
//         .Then([this](ResultCallback done) { LoadCatalogue(done); })
//         .Then([this](const Catalogue& catalogue, ResultCallback done) { LoadRooms(catalogue, done); })
//         .And([this](ResultCallback done) { LoadFriends(done); })
//         .Finally([this](const Result<>& result) { Open(result); })
//         .Run("Open lobby");
//
// Each step calls `done` once, immediately or later. A step that was added with And starts together with the step
// before it. After a failure, later steps don't start, and Finally is called when all running steps have answered. A
// step can take the data that the step before it has passed to `done`. After several steps that ran together, it takes
// the data of the one that answered last. When the client quits, its queues stop without calling back.
#pragma once

#include <concepts>
#include <functional>
#include <memory>
#include <source_location>
#include <string>
#include <type_traits>

#include "framework/core/result.h"
#include "stage/core/event.h"

namespace Foundation {

// A handle to a queue. All copies of the handle refer to the same queue. While a queue is running, the `done` callbacks
// of its steps keep it alive.
class OperationsQueue {
    using Where = std::source_location;

public:
    OperationsQueue();

    template <class Step>
    static OperationsQueue Do(Step step, Where where = Where::current()) {
        return OperationsQueue().Then(std::move(step), where);
    }
    // Creates a queue whose first step receives `data`.
    template <class T, class Step>
    static OperationsQueue Do(T data, Step step, Where where = Where::current()) {
        OperationsQueue queue;
        queue.SetInitialResult(Result<T>(std::move(data)));
        return queue.Then(std::move(step), where);
    }

    template <class Step>
    OperationsQueue& Then(Step step, Where where = Where::current()) {
        return Add(std::move(step), false, false, where);
    }
    template <class Step>
    OperationsQueue& And(Step step, Where where = Where::current()) {
        return Add(std::move(step), true, false, where);
    }
    // Adds a step that may fail: the failure is logged, and the queue continues.
    template <class Step>
    OperationsQueue& ThenOptional(Step step, Where where = Where::current()) {
        return Add(std::move(step), false, true, where);
    }
    template <class Step>
    OperationsQueue& AndOptional(Step step, Where where = Where::current()) {
        return Add(std::move(step), true, true, where);
    }
    template <class Step>
        requires(!std::same_as<Step, OperationsQueue>)
    OperationsQueue& Add(Step step, bool runInParallel, bool optional = false, Where where = Where::current()) {
        if constexpr (std::invocable<Step&, ResultCallback>) {
            AddStep([step = std::move(step)](const void*, ResultCallback done) mutable { step(std::move(done)); },
                nullptr, runInParallel, optional, where);
        } else {
            using Data = typename FirstArgument<decltype(&Step::operator())>::Type;
            AddStep([step = std::move(step)](const void* data,
                        ResultCallback done) mutable { step(*static_cast<const Data*>(data), std::move(done)); },
                &typeid(Data), runInParallel, optional, where);
        }
        return *this;
    }

    // Adds another queue as one step. The step's result is the merged result of that queue, or a failure if that queue
    // is cancelled. The callback of that queue's Finally isn't called.
    OperationsQueue& Add(const OperationsQueue& queue, std::string flowName, bool runInParallel = false);
    // Adds a new queue as one step, and returns the new queue. Its Finally ignores any callback, and returns to this
    // queue: queue.Branch("Rooms").Then(…).Finally().Then(…).
    OperationsQueue Branch(std::string flowName, bool runInParallel = false);
    OperationsQueue AndBranch(std::string flowName) { return Branch(std::move(flowName), true); }

    // `If` and `WaitMS` apply to the next step that is added. `If` skips the step if the condition is false. A bool is
    // checked immediately, a function only when it is the step's turn. A skipped step counts as successful, but the
    // step after it may get no data. `WaitMS` delays the step, in real time.
    OperationsQueue& If(std::same_as<bool> auto condition) { return SkipNext(!condition); }
    OperationsQueue& If(std::predicate auto condition) { return SetNextCondition(std::move(condition)); }
    OperationsQueue& WaitMS(int milliseconds);

    OperationsQueue Finally(ResultCallback onQueueComplete = {});
    // Logs all steps. Without this, only failed ones are logged.
    OperationsQueue& EnableLogs();

    // Starts the queue. Ignored while it is running, and after it was cancelled.
    OperationsQueue& Run(std::string flowName);
    // Ends the queue, and its delayed steps and branches, without calling Finally.
    void Cancel();

    // Returns the number of steps that haven't started yet.
    int OperationsCount() const;
    const std::string& FlowName() const;

    // Subscriptions to these events end with the queue.
    stage::Event<>& OnOperationQueueStartedEvent() const;
    stage::Event<const Result<>&>& OnOperationCompleteEvent() const;
    stage::Event<const Result<>&>& OnOperationQueueCompleteEvent() const;

private:
    class Queue;
    // A step. `data` points to the data that the step takes, and is null if it takes none.
    using Operation = std::function<void(const void* data, ResultCallback done)>;

    template <class>
    struct FirstArgument;
    template <class C, class R, class T, class... Rest>
    struct FirstArgument<R (C::*)(T, Rest...)> {
        using Type = std::remove_cvref_t<T>;
    };
    template <class C, class R, class T, class... Rest>
    struct FirstArgument<R (C::*)(T, Rest...) const> {
        using Type = std::remove_cvref_t<T>;
    };

    explicit OperationsQueue(std::shared_ptr<Queue> queue) : _queue(std::move(queue)) {}
    void SetInitialResult(Result<> result);
    void AddStep(Operation operation, const std::type_info* receives, bool runInParallel, bool optional, Where where);
    OperationsQueue& SkipNext(bool skip);
    OperationsQueue& SetNextCondition(std::function<bool()> condition);

    std::shared_ptr<Queue> _queue;
};

}  // namespace Foundation
