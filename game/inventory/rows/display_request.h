// A request to show the items of a bundle in a view. Their icons load in parallel, and each item gets a row.
#pragma once

#include <functional>
#include <memory>

#include "framework/core/operations_queue.h"
#include "framework/engine.h"
#include "game/inventory/rows/item_pair.h"

namespace Engine {

class DisplayRequest;
class PackageViewBase;

// The request that a row belongs to, and the position of the row in it.
struct RowSlot {
    std::shared_ptr<DisplayRequest> Request;
    int Place = 0;
};

class DisplayRequest final : public std::enable_shared_from_this<DisplayRequest> {
public:
    DisplayRequest(PackageViewBase& view, ItemMultiplierEffect multiplier);

    // Adds a step that runs in parallel with the others.
    void AddStep(std::function<void(const RowSlot& slot, ResultCallback done)> step);
    // `onComplete` runs once all steps have answered, unless the request is cancelled first.
    void Run(ResultCallback onComplete);
    void Cancel();

    // The view that shows the rows. Null if the request has been cancelled, or if the view is gone.
    PackageViewBase* View() const;
    float MultiplierOf(ItemType type) const { return _multiplier.Of(type); }

private:
    OperationsQueue _queue;
    stage::Ref<PackageViewBase> _view;
    ItemMultiplierEffect _multiplier;
    Result<> _result;
    int _stepCount = 0;
    bool _isCancelled = false;
};

}  // namespace Engine
