/*
 * Starts the caller's claim when the button is pressed, then lets the reward fly from rows to the
 * counters. The answer goes to the button first; after that the reward is shown in the rows, and
 * then collected. Callers without rows of their own get invisible ones inside the button, so both
 * kinds of caller share one path.
 */
#include "game/inventory/claim_button.h"

#include "framework/ui/controller.h"
#include "framework/ui/sound_service.h"
#include "game/inventory/items_aggregator.h"
#include "game/inventory/rows/package_view.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/screen/canvas.h"
#include "stage/widgets/layout.h"

namespace Engine {

STAGE_REGISTER(ClaimButton);

namespace {

// Returns what flies to the counters: the reward, with the entries of each kind merged. Adds unlocked album cards as
// ordinary album cards, because the unlocked kind doesn't fly.
pellavo::Items FlyingItems(pellavo::Items items) {
    for (const auto& card : items.container().unlockedglobalcollectibles().data()) {
        // The loop reads one list and appends to another, so it doesn't disturb its own iteration.
        auto& item = *items.mutable_container()->mutable_artifacts()->mutable_globalcollectibles()->add_data();
        item.set_id(card.hri());
        item.set_amount(1);
    }
    // Merge last, so that the cards added above are merged too.
    return ItemsAggregator::Aggregate(items);
}

}  // namespace

stage::Subscription ClaimButton::WhenPressed(
    ControllerBase& controller, PackageViewBase& rewards, Claim claim, std::function<void()> onClaimed) {
    // Held weakly, because a controller that keeps this subscription would otherwise keep itself
    // alive.
    const std::weak_ptr<stage::Disposable> weakOwner = controller.weak_from_this();
    return ExtendedButton::WhenPressed([this, weakOwner, rows = stage::Ref<PackageViewBase>(&rewards),
                                           claim = std::move(claim),
                                           onClaimed = std::move(onClaimed)](ResultCallback onAnswer) {
        if (!_claimSound.empty()) GetSoundService()->LoadAndPlaySound(_claimSound);
        const auto owner = std::static_pointer_cast<ControllerBase>(weakOwner.lock());
        claim([owner, rows, onClaimed, onAnswer = std::move(onAnswer)](const std::shared_ptr<PendingReward>& reward) {
            onAnswer(reward ? Result<>() : Result<>::Failure("the reward could not be claimed"));
            if (!reward || owner->IsDisposed()) return;
            if (!rows) return reward->Collect(*owner, onClaimed);
            // FlyingItems changes only its own copy of the items. The result of showing them is
            // ignored, so the reward is collected even if the rows couldn't show it.
            reward->ShowIn(*rows, FlyingItems(reward->Items()),
                [owner, onClaimed, reward](const Result<>&) { reward->Collect(*owner, onClaimed); });
        });
    });
}

stage::Subscription ClaimButton::WhenPressed(ControllerBase& controller, Claim claim, std::function<void()> onClaimed) {
    return WhenPressed(controller, OwnRows(), std::move(claim), std::move(onClaimed));
}

// Returns invisible rows for the reward: the player only sees the icons that fly from them.
PackageViewBase& ClaimButton::OwnRows() {
    if (_ownRows) return *_ownRows;
    stage::Object& rows = stage::Object::Create("Claimed", &GetObject());
    // Keeps the rows from taking up room in the button's layout.
    rows.Add<stage::LayoutElement>().SetIgnored(true);
    rows.Add<stage::CanvasGroup>().SetAlpha(0);
    _ownRows = &rows.Add<PackageView>();
    return *_ownRows;
}

}  // namespace Engine

namespace stage {
STAGE_COMPILE(Engine::ClaimButton);
}
