/*
 * Queues the steps that show a bundle's rows and collects their results.
 */
#include "game/inventory/rows/display_request.h"

#include "game/inventory/rows/package_view.h"

namespace Engine {

DisplayRequest::DisplayRequest(PackageViewBase& view, ItemMultiplierEffect multiplier)
    : _view(&view), _multiplier(std::move(multiplier)) {}

PackageViewBase* DisplayRequest::View() const {
    return _isCancelled || !_view || _view->IsViewDestroyed() ? nullptr : _view.Get();
}

void DisplayRequest::AddStep(std::function<void(const RowSlot& slot, ResultCallback done)> step) {
    // The place is taken when the step is added, so rows keep their order whichever icon loads
    // first.
    _queue.And([self = shared_from_this(), place = _stepCount++, step = std::move(step)](ResultCallback done) {
        // Report success to the queue even if the row fails, so that the other rows still appear.
        step({self, place}, [self, done = std::move(done)](const Result<>& result) {
            self->_result.AddResult(result);
            done({});
        });
    });
}

void DisplayRequest::Run(ResultCallback onComplete) {
    // The queue is told of success for each step, so the real outcome comes from `_result`.
    _queue.Finally([self = shared_from_this(), onComplete = std::move(onComplete)](
                       const Result<>&) { onComplete(self->_result); });
    _queue.Run("Display inventory item");
}

void DisplayRequest::Cancel() {
    // Set first, so that a step that is still running gets null from View().
    _isCancelled = true;
    _queue.Cancel();
}

}  // namespace Engine
