// The player on the island: chests in the sand, a level after the other.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "stage/core/ref.h"

namespace pellavo {
class TreasureIsland;
}

namespace Engine {

class PackageView;
class PendingReward;
class TreasureIslandGameplayCellView;
class TreasureIslandGameplayLobbyView;
struct UnlockedIslandChest;

class TreasureIslandGameplayLobbyController final : public BaseViewController<TreasureIslandGameplayLobbyView> {
    using Step = std::function<void()>;

    void OnViewLoaded() override;
    void InitNewLevel();
    void UpdateKeysAmountPanel();

    void OnChestClicked(TreasureIslandGameplayCellView& cell);
    // What follows from a chest, one thing after the other.
    void PlayChest(TreasureIslandGameplayCellView& cell, const std::shared_ptr<UnlockedIslandChest>& chest);
    void PlayBonusChest(const UnlockedIslandChest& chest, const Step& done);
    void PlayLevelEnd(const UnlockedIslandChest& chest);
    void OnLevelRewardSeen(const UnlockedIslandChest& chest);
    void ShowMegaReward(const std::shared_ptr<PendingReward>& reward);

    // From the open chests to their counters.
    void GiveWonRewards(Step done);
    void EnterPendingPlayerActionState();
    void OnTimerEnded();
    // Back to where he came from, with all that he has found. Acts once.
    void ExitLobby();
    void After(float seconds, Step action);

    // As it is drawn.
    std::shared_ptr<const pellavo::TreasureIsland> _island;
    std::vector<std::shared_ptr<PendingReward>> _wonItems;
    // The level reward, until its popup is closed.
    Step _onPopupClosed;
    bool _pendingPlayerAction = false;
    bool _isOutdated = false;
    bool _isLeaving = false;
};

}  // namespace Engine
