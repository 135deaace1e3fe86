// Asynchronous steps, one after another or side by side, with one merged result at the end.
//
//     CreateOperationQueue()                           // of a controller: ends with it
//         .Then([this](ResultCallback done) { LoadCatalogue(done); })
//         .Then([this](const Catalogue& catalogue, ResultCallback done) { LoadRooms(catalogue, done); })
//         .And([this](ResultCallback done) { LoadFriends(done); })
//         .Finally([this](const Result<>& result) { Open(result); })
//         .Run("Open lobby");
//
// Each step calls `done` once, at once or later. And starts together with the step before it. A failure ends the queue
// once everything that runs has answered. A step may ask for the data that the step before it answered with. When the
// client quits, its queues stop, and call nobody back.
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

// A handle: copies are the same queue. A running queue keeps itself alive until it has completed.
class OperationsQueue {
    using Where = std::source_location;

public:
    OperationsQueue();

    template <class Step>
    static OperationsQueue Do(Step step, Where where = Where::current()) {
        return OperationsQueue().Then(std::move(step), where);
    }
    // The first step receives `data`.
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
    // Its failure is logged, and the queue goes on.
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

    // Another queue as one step of this one. It answers with its own merged result, and as cancelled when it is.
    OperationsQueue& Add(const OperationsQueue& queue, std::string flowName, bool runInParallel = false);
    // A queue of its own as one step. Its Finally gives this queue back, so that a chain can go on.
    OperationsQueue Branch(std::string flowName, bool runInParallel = false);
    OperationsQueue AndBranch(std::string flowName) { return Branch(std::move(flowName), true); }

    // For the next step: left out unless true; asked when its turn comes, and then passed over as a success; delayed by
    // real time.
    OperationsQueue& If(std::same_as<bool> auto condition) { return SkipNext(!condition); }
    OperationsQueue& If(std::predicate auto condition) { return SetNextCondition(std::move(condition)); }
    OperationsQueue& WaitMS(int milliseconds);

    OperationsQueue Finally(ResultCallback onQueueComplete = {});
    // Failed steps are always logged; this logs all of them.
    OperationsQueue& EnableLogs();

    // Ignored while it runs.
    OperationsQueue& Run(std::string flowName);
    // Nobody is called back any more. Delayed steps and branches end as well.
    void Cancel();

    // Steps not yet started.
    int OperationsCount() const;
    const std::string& FlowName() const;

    // They end with the queue.
    stage::Event<>& OnOperationQueueStartedEvent() const;
    stage::Event<const Result<>&>& OnOperationCompleteEvent() const;
    stage::Event<const Result<>&>& OnOperationQueueCompleteEvent() const;

private:
    class Queue;
    // Data is what the step asked for, and nothing for one that asked for none.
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
