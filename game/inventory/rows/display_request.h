// A bundle on its way into a view: icons load side by side, and each makes its row.
#pragma once

#include <functional>
#include <memory>

#include "framework/core/operations_queue.h"
#include "framework/engine.h"
#include "game/inventory/rows/item_pair.h"

namespace Engine {

class DisplayRequest;
class PackageViewBase;

// Where a row comes to stand.
struct RowSlot {
    std::shared_ptr<DisplayRequest> Request;
    int Place = 0;
};

class DisplayRequest final : public std::enable_shared_from_this<DisplayRequest> {
public:
    DisplayRequest(PackageViewBase& view, ItemMultiplierEffect multiplier);

    // Runs alongside the others.
    void AddStep(std::function<void(const RowSlot& slot, ResultCallback done)> step);
    // `onComplete` runs once all steps have answered, unless the request is cancelled before.
    void Run(ResultCallback onComplete);
    void Cancel();

    // Nothing once there is no place for rows any more.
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
