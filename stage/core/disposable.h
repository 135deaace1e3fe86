// The base of everything that is ended once and on purpose: services, features, controllers.
#pragma once

#include <concepts>
#include <memory>
#include <utility>

#include "stage/core/event.h"

namespace stage {

class Disposable : public std::enable_shared_from_this<Disposable> {
public:
    Disposable() = default;
    Disposable(const Disposable&) = delete;
    Disposable& operator=(const Disposable&) = delete;
    virtual ~Disposable() = default;

    // Acts once: OnDispose, then what the base classes own, then the object's subscriptions. The object itself
    // stays until the end of the frame, so it may end itself inside its own call.
    void Dispose();
    bool IsDisposed() const { return _isDisposed; }

protected:
    // False puts the end off: nothing happens yet, and somebody has to call Dispose again.
    virtual bool MayDispose() { return true; }
    virtual void OnDispose() {}
    // For base classes: what they own ends here, after OnDispose of the most derived class.
    virtual void DisposeOwned() {}

    // For what is answered once and later: holds this object until then, and calls only while it is not disposed.
    //
    //     socket->Emit<QuestFetchResponse>(request, WhileAlive([this](const auto& answer) { Show(answer); }));
    template <class Callback>
    auto WhileAlive(Callback callback) {
        return [ self = shared_from_this(), callback = std::move(callback) ](auto&&... arguments) mutable
            requires std::invocable<Callback&, decltype(arguments)...>
        {
            if (!self->IsDisposed()) callback(std::forward<decltype(arguments)>(arguments)...);
        };
    }

    // Ends with this object.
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
