// The screen of the treasure island: chests in the sand, level after level.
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
    // The steps after a chest was opened. Each one plays its animation, and then starts the next.
    void PlayChest(TreasureIslandGameplayCellView& cell, const std::shared_ptr<UnlockedIslandChest>& chest);
    void PlayBonusChest(const UnlockedIslandChest& chest, const Step& done);
    void PlayLevelEnd(const UnlockedIslandChest& chest);
    void OnLevelRewardSeen(const UnlockedIslandChest& chest);
    void ShowMegaReward(const std::shared_ptr<PendingReward>& reward);

    // Lets the rewards in open chests fly to their counters.
    void GiveWonRewards(Step done);
    void EnterPendingPlayerActionState();
    void OnTimerEnded();
    // Collects the rewards that the player has found, and takes the player back to where they came from. Further calls
    // do nothing.
    void ExitLobby();
    void After(float seconds, Step action);

    // The data that the screen shows. TreasureIslandFeature may already have newer data.
    std::shared_ptr<const pellavo::TreasureIsland> _island;
    std::vector<std::shared_ptr<PendingReward>> _wonItems;
    // The next step. It begins when the player closes the popup with the level's reward or the bonus chest.
    Step _onPopupClosed;
    bool _pendingPlayerAction = false;
    bool _isOutdated = false;
    bool _isLeaving = false;
};

}  // namespace Engine
