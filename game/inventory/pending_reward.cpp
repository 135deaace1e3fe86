#include "game/inventory/pending_reward.h"

#include "framework/ui/controller.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/rows/package_view.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

PendingReward::PendingReward(std::weak_ptr<InventoryBingoService> inventory, const pellavo::Items& items)
    : _inventory(std::move(inventory)), _items(std::make_shared<const pellavo::Items>(items)) {
    if (const auto open = _inventory.lock()) open->_openRewards.push_back(this);
}

PendingReward::~PendingReward() {
    // The player may quit the game while the reward is flying. Deposit() must run even then, because it also removes
    // this reward from the inventory's list.
    _isFlying = false;
    Deposit();
}

void PendingReward::Deposit() {
    // Wait until the flight has landed: its counter counts up at the end, and would add the amount a second time.
    if (_isFlying || std::exchange(_isDeposited, true)) return;
    const auto inventory = _inventory.lock();
    if (!inventory) return;
    std::erase(inventory->_openRewards, this);
    // After a restart, the state that the server sends already includes this reward.
    if (!inventory->IsDisposed()) inventory->Deposit(*_items);
}

void PendingReward::ShowIn(PackageViewBase& view, ResultCallback onComplete) {
    ShowIn(view, *_items, std::move(onComplete));
}

void PendingReward::ShowIn(PackageViewBase& view, const pellavo::Items& shown, ResultCallback onComplete) {
    const auto inventory = _inventory.lock();
    if (!inventory || inventory->IsDisposed()) return;
    // If the view shows the reward already, drop the old subscription: Display clears the view, which would deposit the
    // reward.
    std::erase_if(_views, [&](const ShownIn& place) { return place.View == &view; });
    // Subscribe before Display: the rows may be ready immediately, and `onComplete` may then clear the view. Ignore the
    // first OnCleared, because Display itself clears the view.
    _views.push_back(
        {&view, view.OnCleared.Subscribe([this, self = shared_from_this(), &view, isEmptied = false]() mutable {
             if (std::exchange(isEmptied, true)) ForgetView(&view);
         })});
    inventory->Display(shown, view, std::move(onComplete));
}

void PendingReward::ForgetView(const PackageViewBase* view) {
    std::erase_if(_views, [&](const ShownIn& place) { return !place.View || place.View == view; });
    if (_views.empty() && !_isFlying) Deposit();
}

void PendingReward::Collect(ControllerBase& controller, std::function<void()> onComplete) {
    Collect(controller, {}, std::move(onComplete));
}

void PendingReward::Collect(ControllerBase& controller, EffectContext context, std::function<void()> onComplete) {
    if (std::exchange(_isCollected, true)) return;
    context.Controller = std::static_pointer_cast<ControllerBase>(controller.shared_from_this());
    _isFlying = true;
    // The number of views whose rows are still flying, plus 1 until this function has started all of them. Without the
    // 1, the reward could be deposited after the first view.
    const auto left = std::make_shared<std::size_t>(1);
    const auto landed = [this, self = shared_from_this(), left, controller = context.Controller,
                            onComplete = std::move(onComplete)] {
        if (--*left > 0) return;
        _isFlying = false;
        Deposit();
        if (onComplete && !controller->IsDisposed()) onComplete();
    };
    context.OnComplete = landed;
    for (const ShownIn& place : _views) {
        if (!place.View) continue;
        ++*left;
        place.View->StartCurrencyAnimation(context);
    }
    landed();
}

}  // namespace Engine
