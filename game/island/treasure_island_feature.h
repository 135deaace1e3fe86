// The treasure island, an event that takes place now and then. While it lasts, bingo cards have parts of keys, and each
// complete key opens a chest on the island. At the end, the player gets the bonus chest if it is unlocked, and credits
// for the keys that are left.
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

// The rewards are never null, but may be empty.
struct UnlockedIslandChest {
    std::shared_ptr<const pellavo::TreasureIslandUnlockChestResponse> Answer;
    std::shared_ptr<PendingReward> Content, LevelReward, IslandReward;
};

struct SettledIsland {
    std::shared_ptr<PendingReward> BonusChest, SpareKeys;
    // How many keys the player had left at the end. SpareKeys contains the credits for them.
    std::int64_t Keys = 0;
};

class TreasureIslandFeature final : public BaseFeature {
public:
    // Raised when an island has appeared, or has been fetched again.
    stage::Event<> OnTreasureIslandEnabled;
    // Raised when the island's time is up. The player hasn't received its last rewards yet.
    stage::Event<> OnTreasureIslandTimerEnded;
    // Raised when there is no island any more.
    stage::Event<> OnTreasureIslandEnded;

    // Fetches the island. Does nothing if the flag "treasure_island_feature" is off.
    void CallTreasureIslandGet();

    // The event's configuration and its data. Both are null if there is no event. The configuration is also null until
    // it is loaded.
    const TreasureIslandAssetConfig* TryGetTreasureIslandConfig() const;
    std::shared_ptr<const pellavo::TreasureIsland> TryGetTreasureIslandData() const;
    // The name of the last chest, as the event's templates call it.
    const std::string& FinalChestPrizeId() const { return _finalChestPrizeId; }

    // Whether the cards of this room have parts of keys.
    bool IsActiveInRoom(int roomId) const;
    bool IsLockedByLevel() const;
    // Whether the island's time is up, so that the player can't go there any more. The last rewards may come later.
    bool IsOver() const;
    bool IsBoostedBonusChestEntitled() const;
    std::int64_t GetTreasureIslandKeysAmount() const;
    std::int64_t GetTreasureIslandKeyFragmentsAmount() const;

    // Go to the island, and back to where the player came from, behind a wave. A player who comes from a room leaves
    // it, and enters it again on the way back.
    void StartTreasureIslandLobbyTransitionIn();
    void StartTreasureIslandLobbyTransitionOut();
    // Whether the player hasn't seen the rules since the game started.
    bool IsFirstVisit() const { return _firstTimeEnterLobbyInSession; }
    void ShowInfoPopup();
    void ShowOutOfKeysSale();

    // Open a chest on the island, and claim the bonus chest. Each function calls back once, with null if the server
    // refuses or doesn't answer.
    void UnlockChest(int chestId, std::function<void(const std::shared_ptr<UnlockedIslandChest>&)> onComplete);
    void CallTreasureIslandClaimBonusChest(std::function<void(const std::shared_ptr<SettledIsland>&)> onComplete);

    // Whether this sale is only valid during an event that isn't running.
    bool IsTiSaleWhileFeatureInactive(const std::string& saleAssetName) const;

private:
    void Initialize() override;
    void OnDispose() override;

    void SetIsland(std::shared_ptr<const pellavo::TreasureIsland> island);
    void SetBalances(const pellavo::TreasureIsland& island) const;
    void LoadLook();
    void StartEndTimer();
    void OnTimerEnded();
    // Adds the keys and parts of keys that the player has won in a round. They aren't shown with the other rewards
    // after the round.
    void Collect(const pellavo::GameSummaryResponse& summary);

    void OnStateChanged(const FSMState& state);
    // Whether the player is in one of these states. False during a round, and while the state changes.
    bool IsInBreak(const std::vector<StateId>& states) const;
    void FetchAgainLater();
    void FetchIfDue();

    void EndIfDue();
    void ClaimWithoutPopup();
    void OnEnded();
    void DropIsland();

    // Shows the wave, and calls `start` when it covers the screen.
    void Travel(std::function<void(const std::shared_ptr<TreasureIslandTransitionAnimController>& wave)> start);
    void LeaveForIsland(const std::shared_ptr<TreasureIslandTransitionAnimController>& wave);
    void Return();

    // An event's sales add items such as keys to shop packs. While the event isn't running, these functions remove its
    // sales from an offer, and the added items from what the player receives.
    void ClearFeaturesSaleWhileFeaturesInactive(
        pellavo::ShopGetResponse_Shop_Segment_SegmentItem& offer, const GameContentShopPack& pack);
    void ClearTiItemsWhileFeaturesInactive(pellavo::ShopPurchaseConsume& delivery);

    std::shared_ptr<const pellavo::TreasureIsland> _treasureIslandData;
    std::shared_ptr<const TreasureIslandAssetConfig> _config;
    std::shared_ptr<const TreasureIslandGlobalConfig> _globalConfig;
    std::string _finalChestPrizeId;

    TimerPtr _endTimer, _autoCallServerTimer;
    bool _autoCallTimerFin = false;
    bool _endSequenceRunning = false;
    std::int64_t _endOfLast = 0;
    bool _firstTimeEnterLobbyInSession = true;
    // The state from which the player went to the island.
    StateId _lastState = StateId::Lobby;

    // The event of each sale, by the sale's asset name.
    std::map<std::string, std::string> _tiSaleNameToFeatureId;
    // The items of sales that were removed from offers, by pack id and the sale's asset name.
    std::map<std::string, std::map<std::string, std::shared_ptr<const pellavo::Items>>> _removedShopSales;
};

}  // namespace Engine
