// The popup in which players choose one of their chests and see it burst open. Other features use it to show chests of
// their own.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "framework/core/timer_service.h"
#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/chests/chest_feature.h"
#include "stage/core/clock.h"
#include "stage/motion/tween.h"

namespace Foundation {
class LoadingScreenController;
}

namespace Engine {

class ChestRewardsController;
class ChestView;
class ChestsPopupView;

struct ChestsPopupRequest {
    ChestPopupDisplayMode Mode = ChestPopupDisplayMode::Inventory;
    // The chest to open: the id of one of the player's chests, or the look and the contents of any other.
    std::string ChestHri;
    std::string Asset;
    std::shared_ptr<PendingReward> Loot;
    // Both callbacks run once, however the popup ends.
    ResultCallback OnLoaded;
    std::function<void()> OnComplete;
};

class ChestsPopupController final : public BasePopupController<ChestsPopupView> {
public:
    std::string DefaultAssetName() const override { return "ChestsPopup"; }
    // Shows the popup.
    void Init(ChestsPopupRequest request);

private:
    struct Entry {
        std::string Asset;
        stage::Ref<ChestView> View;
    };

    void OnPreLoadAssets(ResultCallback onComplete) override;
    void OnViewLoaded() override;
    void OnChildrenDisposed() override;
    void OnBackPressedInternal() override;

    // Makes the list show the chests that the player has now.
    void UpdateList();
    void MakeEntries(const std::vector<std::string>& assets);
    const Entry* Current() const;
    void ShowCurrent();
    // Returns the time until the next mystery chest, or Ticks::max() if there won't be one.
    stage::Ticks UntilMysteryChest() const;
    void OnChestClick(const ChestView& chest);

    void OnClaimClick();
    void ClaimMysteryChest();
    // Fades everything except the chest that opens, which moves from `from` to its place.
    void ShowUnlockingState(const std::string& asset, const stage::Transform& from);
    void Unlock(const std::string& chestHri);
    // Shakes the chest until the server answers. If that takes long, the loading screen appears.
    void ShowWaiting();
    void StopWaiting();
    void Open(std::shared_ptr<PendingReward> loot);
    void OnFailure(const Result<>& result);
    void FinishChestUnlocking();
    // Shows the tooltip about leaving. Waits until no other popup covers the chests, such as one for something that
    // came out of a chest.
    void ShowLeaveTooltip();
    void ShowInventoryState();

    ChestsPopupRequest _request;
    std::vector<Entry> _chests;
    std::shared_ptr<ChestRewardsController> _rewards;
    stage::Tween _trembling;
    TimerPtr _loadingScreenTimer;
    std::shared_ptr<LoadingScreenController> _loadingScreen;
    bool _isOpening = false;
    // While this exists, the albums hold back their own popups, such as those for completed sets.
    std::shared_ptr<void> _hold;
    bool _isFirstVisit = false;
};

}  // namespace Engine
