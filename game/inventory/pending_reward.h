// What the server granted, on its way to the player. It is deposited exactly once, whatever becomes of the screen that
// shows it: when its flight lands; without a flight, as soon as its rows are gone, or nobody holds it any more.
//
//     // When the answer arrives. GiftPopupController is a BasePopupController<GiftPopupView, PendingReward>.
//     auto reward = GetService<InventoryBingoService>()->Grant(answer.Data().receiveditems());
//     GetPopupService()->Show(Create<GiftPopupController>(reward));
//     // When its view is loaded.
//     Data()->ShowIn(*View()->_rewards);
//     Keep(View()->_claimButton->OnClick.Subscribe([this] { Data()->Collect(*this, [this] { View()->Close(); }); }));
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "framework/core/result.h"
#include "framework/engine.h"
#include "game/inventory/flights/effect_context.h"
#include "stage/core/event.h"

namespace pellavo {
class Items;
}

namespace Engine {

class InventoryBingoService;
class PackageViewBase;

class PendingReward final : public std::enable_shared_from_this<PendingReward> {
public:
    // By InventoryBingoService::Grant.
    PendingReward(std::weak_ptr<InventoryBingoService> inventory, const pellavo::Items& items);
    ~PendingReward();

    const pellavo::Items& Items() const { return *_items; }
    bool IsDeposited() const { return _isDeposited; }

    // The second form shows another bundle than is deposited, such as a merged one.
    void ShowIn(PackageViewBase& view, ResultCallback onComplete = {});
    void ShowIn(PackageViewBase& view, const pellavo::Items& shown, ResultCallback onComplete = {});

    // Lets the rows fly to their counters. Acts once: further presses do nothing. Holds the controller until the last
    // one has landed, and calls back unless that has been disposed.
    void Collect(ControllerBase& controller, std::function<void()> onComplete = {});
    void Collect(ControllerBase& controller, EffectContext context, std::function<void()> onComplete = {});

    // For screens without rows.
    void Deposit();

private:
    friend class InventoryBingoService;

    struct ShownIn {
        stage::Ref<PackageViewBase> View;
        stage::Subscription Cleared;
    };
    void ForgetView(const PackageViewBase* view);

    const std::weak_ptr<InventoryBingoService> _inventory;
    const std::shared_ptr<const pellavo::Items> _items;
    std::vector<ShownIn> _views;
    bool _isCollected = false;
    bool _isFlying = false;
    bool _isDeposited = false;
};

// How features answer a screen that claims something. Without a reward it was refused or lost.
using RewardCallback = std::function<void(const std::shared_ptr<PendingReward>& reward)>;

}  // namespace Engine
