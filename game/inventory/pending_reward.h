// A reward that the server has granted, until it is added to what the player owns. It is deposited exactly once,
// whatever happens to the screen that shows it: when it has flown to the counters, or otherwise as soon as its rows are
// gone or the last pointer to it is released.
//
//     // When the answer arrives. GiftPopupController is a BasePopupController<GiftPopupView, PendingReward>.
//     auto reward = GetService<InventoryBingoService>()->Grant(answer.Data().receiveditems());
//     GetPopupService()->Show(Create<GiftPopupController>(reward));
//     // In GiftPopupController::OnViewLoaded.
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
    // Only for InventoryBingoService::Grant. Other code calls that function instead.
    PendingReward(std::weak_ptr<InventoryBingoService> inventory, const pellavo::Items& items);
    ~PendingReward();

    const pellavo::Items& Items() const { return *_items; }
    bool IsDeposited() const { return _isDeposited; }

    // Shows the reward as rows. The second form shows another bundle instead, such as one with merged entries, but
    // `Items()` is still what is deposited.
    void ShowIn(PackageViewBase& view, ResultCallback onComplete = {});
    void ShowIn(PackageViewBase& view, const pellavo::Items& shown, ResultCallback onComplete = {});

    // Lets the rows fly to their counters, then deposits the reward and calls back. Only the first call has an effect.
    // The controller stays in memory until the rows have landed. If it has been disposed by then, `onComplete` isn't
    // called.
    void Collect(ControllerBase& controller, std::function<void()> onComplete = {});
    void Collect(ControllerBase& controller, EffectContext context, std::function<void()> onComplete = {});

    // Deposits the reward now, for screens that show no rows. While the rows are flying this does nothing: the reward
    // is deposited when they land.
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

// Called with the answer to a claim. `reward` is null if the claim was refused or got no answer.
using RewardCallback = std::function<void(const std::shared_ptr<PendingReward>& reward)>;

}  // namespace Engine
