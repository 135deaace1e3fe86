#include "game/inventory/rows/display_request.h"

#include "game/inventory/rows/package_view.h"

namespace Engine {

DisplayRequest::DisplayRequest(PackageViewBase& view, ItemMultiplierEffect multiplier)
    : _view(&view), _multiplier(std::move(multiplier)) {}

PackageViewBase* DisplayRequest::View() const { return _isCancelled ? nullptr : _view.Get(); }

void DisplayRequest::AddStep(std::function<void(const RowSlot& slot, ResultCallback done)> step) {
    _queue.And([self = shared_from_this(), place = _stepCount++, step = std::move(step)](ResultCallback done) {
        step({self, place}, std::move(done));
    });
}

void DisplayRequest::Run(ResultCallback onComplete) {
    _queue.Finally(std::move(onComplete)).Run("Display inventory item");
}

void DisplayRequest::Cancel() {
    _isCancelled = true;
    _queue.Cancel();
}

}  // namespace Engine
