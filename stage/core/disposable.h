// The base class of services, features and controllers. They are disposed explicitly, and only once.
#pragma once

#include <memory>
#include <utility>

#include "stage/core/event.h"
#include "stage/core/late_callback.h"

namespace stage {

class Disposable : public std::enable_shared_from_this<Disposable> {
public:
    Disposable() = default;
    Disposable(const Disposable&) = delete;
    Disposable& operator=(const Disposable&) = delete;
    virtual ~Disposable() = default;

    // Calls OnDispose, then DisposeOwned, and ends the subscriptions. A second call does nothing. The object stays in
    // memory until the end of the frame, so it may dispose itself in one of its own functions.
    void Dispose();
    bool IsDisposed() const { return _isDisposed; }

protected:
    // Whether the object can be disposed now. If false, Dispose does nothing, and has to be called again later.
    virtual bool MayDispose() { return true; }
    virtual void OnDispose() {}
    // Disposes what a base class owns. Base classes override this function, and leave OnDispose to their subclasses.
    // Overrides must call the DisposeOwned of their own base class, too. Called after OnDispose.
    virtual void DisposeOwned() {}

    struct UnlessDisposed {
        std::shared_ptr<const Disposable> self;
        bool operator()() const { return !self->IsDisposed(); }
    };
    struct EvenIfDisposed {
        std::shared_ptr<const Disposable> self;
        bool operator()() const { return true; }
    };

    // Wraps a callback that will be called later. Keeps this object in memory until then, but skips the call if the
    // object has been disposed:
    //
    //     socket->Emit<QuestFetchResponse>(request, WhileAlive([this](const auto& answer) { Show(answer); }));
    template <class Callback>
    GuardedCallback<UnlessDisposed, Callback> WhileAlive(Callback callback) const {
        return {{shared_from_this()}, std::move(callback)};
    }
    // Wraps a callback that has to run in any case, usually because other code waits for it. Keeps this object in
    // memory until then. The callback may have to check IsDisposed: a disposed controller has no view.
    template <class Callback>
    GuardedCallback<EvenIfDisposed, Callback> InAnyCase(Callback callback) const {
        return {{shared_from_this()}, std::move(callback)};
    }

    // Keeps the subscription until this object is disposed, then ends it.
    void Keep(Subscription subscription) { _subscriptions += std::move(subscription); }
    void EndSubscriptions() { _subscriptions.End(); }

private:
    Subscriptions _subscriptions;
    bool _isDisposing = false;
    bool _isDisposed = false;
};

// Keeps a shared object alive until the end of the current frame.
void KeepUntilEndOfFrame(std::shared_ptr<const void> object);

}  // namespace stage
