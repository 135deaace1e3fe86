// The player's chests, to choose one and see it burst open. Other features show chests of theirs in the same way.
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
    // To open this one, or one that looks like this and holds this.
    std::string ChestHri;
    std::string Asset;
    std::shared_ptr<PendingReward> Loot;
    // Both come once, however the popup ends.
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

    // The list follows what the player has.
    void UpdateList();
    void MakeEntries(const std::vector<std::string>& assets);
    const Entry* Current() const;
    void ShowCurrent();
    // Far away when none is to come.
    stage::Ticks UntilMysteryChest() const;
    void OnChestClick(const ChestView& chest);

    void OnClaimClick();
    void ClaimMysteryChest();
    // Everything but this chest fades. It goes from there to where it opens.
    void ShowUnlockingState(const std::string& asset, const stage::Transform& from);
    void Unlock(const std::string& chestHri);
    // It trembles until its answer has come. When that takes long, the loading screen says so.
    void Await();
    void StopWaiting();
    void Open(std::shared_ptr<PendingReward> loot);
    void OnFailure(const Result<>& result);
    void FinishChestUnlocking();
    // Once he has read whatever lies over the chests, such as what came out of this one.
    void TellWayOut();
    void ShowInventoryState();

    ChestsPopupRequest _request;
    std::vector<Entry> _chests;
    std::shared_ptr<ChestRewardsController> _rewards;
    stage::Tween _trembling;
    TimerPtr _patience;
    std::shared_ptr<LoadingScreenController> _loadingScreen;
    bool _isOpening = false;
    // The album waits with what it gives.
    std::shared_ptr<void> _hold;
    bool _isFirstVisit = false;
};

}  // namespace Engine
