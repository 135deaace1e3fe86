// An island that rises now and then. Cards have fragments of keys meanwhile, and each key opens one of its chests. When
// it has gone, its bonus chest and the keys that are left are paid.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/core/timer_service.h"
#include "framework/engine.h"
#include "game/session/state_ids.h"
#include "stage/core/event.h"

namespace Foundation {
class FSMState;
}
namespace pellavo {
class GameSummaryResponse;
class Items;
class ShopGetResponse_Shop_Segment_SegmentItem;
class ShopPurchaseConsume;
class TreasureIsland;
class TreasureIslandUnlockChestResponse;
}  // namespace pellavo

namespace Engine {

class GameContentShopPack;
class PendingReward;
class TreasureIslandAssetConfig;
class TreasureIslandGlobalConfig;
class TreasureIslandTransitionAnimController;

// Each reward is there, though it may be empty.
struct UnlockedIslandChest {
    std::shared_ptr<const pellavo::TreasureIslandUnlockChestResponse> Answer;
    std::shared_ptr<PendingReward> Content, LevelReward, IslandReward;
};

struct SettledIsland {
    std::shared_ptr<PendingReward> BonusChest, SpareKeys;
    // That he had, and that were turned into what SpareKeys holds.
    std::int64_t Keys = 0;
};

class TreasureIslandFeature final : public BaseFeature {
public:
    // It is there, or has changed without the player's doing.
    stage::Event<> OnTreasureIslandEnabled;
    // Its time is up. What it owes him is not paid yet.
    stage::Event<> OnTreasureIslandTimerEnded;
    // It has gone.
    stage::Event<> OnTreasureIslandEnded;

    // Nothing happens while the game does without islands.
    void CallTreasureIslandGet();

    // Both nothing while there is no event.
    const TreasureIslandAssetConfig* TryGetTreasureIslandConfig() const;
    std::shared_ptr<const pellavo::TreasureIsland> TryGetTreasureIslandData() const;
    // Which chest waits at the end, as the event's pictures call it.
    const std::string& FinalChestPrizeId() const { return _finalChestPrizeId; }

    // Its keys are found on this room's cards.
    bool IsActiveInRoom(int roomId) const;
    bool IsLockedByLevel() const;
    // Nobody goes there any more. What it owes may have to wait.
    bool IsOver() const;
    bool IsBoostedBonusChestEntitled() const;
    std::int64_t GetTreasureIslandKeysAmount() const;
    std::int64_t GetTreasureIslandKeyFragmentsAmount() const;

    // There and back, below a wave. Whoever comes from a room leaves it, and finds his way back into it.
    void StartTreasureIslandLobbyTransitionIn();
    void StartTreasureIslandLobbyTransitionOut();
    bool IsFirstVisit() const { return _firstTimeEnterLobbyInSession; }
    void ShowInfoPopup();
    void ShowOutOfKeysSale();

    // Both call back once. Without anything when nothing came of it.
    void UnlockChest(int chestId, std::function<void(const std::shared_ptr<UnlockedIslandChest>&)> onComplete);
    void CallTreasureIslandClaimBonusChest(std::function<void(const std::shared_ptr<SettledIsland>&)> onComplete);

    // The shop has sales that only count on the island. Whoever can't go there neither sees them nor gets what they
    // bring: the first takes them from an offer and remembers it, the second takes their goods from its delivery.
    void ClearFeaturesSaleWhileFeaturesInactive(
        pellavo::ShopGetResponse_Shop_Segment_SegmentItem& offer, const GameContentShopPack& pack);
    void ClearTiItemsWhileFeaturesInactive(pellavo::ShopPurchaseConsume& delivery);
    bool IsTiSaleWhileFeatureInactive(const std::string& saleAssetName) const;
    // Offers are about to come anew.
    void OnShopPreUpdated() { _removedShopSales.clear(); }

private:
    void Initialize() override;
    void OnDispose() override;

    void SetIsland(std::shared_ptr<const pellavo::TreasureIsland> island);
    void SetBalances(const pellavo::TreasureIsland& island) const;
    void LoadLook();
    void StartEndTimer();
    void OnTimerEnded();
    // What a round has brought. The ride shows neither keys nor parts of them.
    void Collect(const pellavo::GameSummaryResponse& summary);

    void OnStateChanged(const FSMState& state);
    // He neither plays nor is on his way to somewhere else.
    bool IsInBreak(const std::vector<StateId>& states) const;
    void AskAgainLater();
    void AskIfDue();

    void EndIfDue();
    void ClaimQuietly();
    void OnEnded();
    void DropIsland();

    // Under the wave, which goes when another state has come.
    void Travel(std::function<void(const std::shared_ptr<TreasureIslandTransitionAnimController>& wave)> start);
    void LeaveForIsland(const std::shared_ptr<TreasureIslandTransitionAnimController>& wave);
    void Return();

    std::shared_ptr<const pellavo::TreasureIsland> _treasureIslandData;
    std::shared_ptr<const TreasureIslandAssetConfig> _config;
    std::shared_ptr<const TreasureIslandGlobalConfig> _globalConfig;
    std::string _finalChestPrizeId;

    TimerPtr _endTimer, _autoCallServerTimer;
    bool _autoCallTimerFin = false;
    bool _endSequenceRunning = false;
    std::int64_t _endOfLast = 0;
    bool _firstTimeEnterLobbyInSession = true;
    // Where he came from.
    StateId _lastState = StateId::Lobby;

    // By the sale's asset, which event it belongs to.
    std::map<std::string, std::string> _tiSaleNameToFeatureId;
    // By pack and the sale's asset, what its hidden sales would have brought.
    std::map<std::string, std::map<std::string, std::shared_ptr<const pellavo::Items>>> _removedShopSales;
};

}  // namespace Engine
