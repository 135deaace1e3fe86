/*
 * Runs an object's teardown once: OnDispose, then DisposeOwned, then its subscriptions, and
 * rethrows the first exception only after all of them.
 */
#include "stage/core/disposable.h"

#include "stage/core/loop.h"
#include "stage/core/stage.h"

namespace stage {

void Disposable::Dispose() {
    if (_isDisposing || !MayDispose()) return;
    // Set before the steps run, so a nested Dispose call returns at once, while IsDisposed stays
    // false until the end.
    _isDisposing = true;
    if (auto self = weak_from_this().lock()) KeepUntilEndOfFrame(std::move(self));

    // Continue after an exception: everything that a base class owns must still be disposed.
    std::exception_ptr failure;
    const auto run = [&](auto&& step) {
        try {
            step();
        } catch (...) {
            if (!failure) failure = std::current_exception();
        }
    };
    run([this] { OnDispose(); });
    run([this] { DisposeOwned(); });
    _subscriptions.End();
    _isDisposed = true;
    if (failure) std::rethrow_exception(failure);
}

void KeepUntilEndOfFrame(std::shared_ptr<const void> object) {
    if (Stage::Exists()) Get<Loop>().Keep(std::move(object));
}

}  // namespace stage
