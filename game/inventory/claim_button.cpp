#include "game/inventory/claim_button.h"

#include "framework/ui/controller.h"
#include "game/inventory/rows/package_view.h"

namespace Engine {

STAGE_REGISTER(ClaimButton);

stage::Subscription ClaimButton::WhenPressed(ControllerBase& controller, PackageViewBase& rewards,
                                             std::function<void(RewardCallback onAnswer)> claim,
                                             std::function<void()> onClaimed) {
    const std::weak_ptr<stage::Disposable> weakOwner = controller.weak_from_this();
    return ExtendedButton::WhenPressed([weakOwner, rows = stage::Ref<PackageViewBase>(&rewards),
                                        claim = std::move(claim),
                                        onClaimed = std::move(onClaimed)](ResultCallback onAnswer) {
        const auto owner = std::static_pointer_cast<ControllerBase>(weakOwner.lock());
        claim([owner, rows, onClaimed, onAnswer = std::move(onAnswer)](const std::shared_ptr<PendingReward>& reward) {
            onAnswer(reward ? Result<>() : Result<>::Failure("nothing was claimed"));
            if (!reward || owner->IsDisposed()) return;
            if (!rows) return reward->Collect(*owner, onClaimed);
            reward->ShowIn(*rows, [owner, onClaimed, reward](const Result<>&) { reward->Collect(*owner, onClaimed); });
        });
    });
}

}  // namespace Engine
