// The collections of rooms and continents, and the prizes for completing their sets.
//
//     // Opens any player's collection, and shows one set on a screen of your own, where the player can trade.
//     GetFeature<CollectionFeature>()->ShowCollectionPopup(collection, holdings, isMine);
//     _set = ShowSet(*this, *View()->_place, collectionData);
//
// The prize for a set is stored here until a screen shows it. A screen that celebrates sets itself takes the prize with
// TakeStoredCollectionComplete. As long as it keeps the subscription from DontShowCompleteCollectionPopup, no other
// popup opens for the prize.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/engine.h"

namespace pellavo {
class CollectionComplete;
class Items;
}  // namespace pellavo

namespace Engine {

class CollectibleDictionary;
class CollectionPopupController;
class LobbyRoomIdConfig;
class PendingReward;
struct GameContentCollection;
struct GameContentRoom;

// A set that the player has just completed, and its prize.
struct CompletedSet {
    int CollectionId = 0;
    int Tier = 0;
    int AchievementId = 0;
    // Doesn't include the chests of a saga's set, which the saga hands out itself.
    std::shared_ptr<PendingReward> Reward;
    // The popup that will celebrate the set, unless another screen does so first.
    std::weak_ptr<CollectionPopupController> Popup;
};

// Takes the chests out of a saga's prize. The saga hands them out itself.
pellavo::Items TakeChests(pellavo::Items& items);

class CollectionFeature final : public BaseFeature {
public:
    // Raised when a set is complete, before the player gets its prize. Subscribers may take items out of the prize to
    // hand them out themselves.
    stage::Event<const pellavo::CollectionComplete&, pellavo::Items&> OnPrize;
    // Raised after the prize has been stored. A screen that shows this set celebrates it.
    stage::Event<const CompletedSet&> OnSetCompleted;
    // Raised when the player closes a collection after celebrating a set in it, but only if they opened the collection
    // with a saga's trade button.
    stage::Event<> OnCollectionFromSagaTradeUpBtnClosed;

    // Returns the name of the story that this set of a saga tells. nullopt if the collection doesn't belong to a saga.
    // SagaFeature sets it.
    std::function<std::optional<std::string>(const GameContentCollection& collection, const std::string& tier)> StoryOf;

    const std::vector<const GameContentCollection*>& Collections() const;
    // Null if there is no such collection.
    const GameContentCollection* TryGetCollection(int collectionId) const;
    // Returns the collection with the tier that earns this achievement, or null.
    const GameContentCollection* TryGetCollection(const std::string& achievementId) const;

    // The tier that the player is working on. With `userCollectibles`, the tier that their owner is working on.
    int GetCollectionTier(const GameContentCollection& collection) const;
    int GetCollectionTier(const GameContentCollection& collection, const CollectibleDictionary& userCollectibles) const;
    // Returns the tier that earns this achievement, or -1.
    int GetCollectionTier(const std::string& achievementId) const;

    // The postcard and the host of the collection's room. A collection without a room has those of the room that the
    // player was in last.
    std::shared_ptr<const LobbyRoomIdConfig> LookOfRoom(const GameContentCollection& collection) const;
    // Returns the colour of the room's host, who is a ball, by its name in the theme: "blue".
    std::string ColorOfHost(const GameContentCollection& collection) const;

    // Opens the collection of any player, on top of other popups.
    void ShowCollectionPopup(
        const GameContentCollection& collection, const CollectibleDictionary& userCollectibles, bool isMine);
    // Opens the player's own collection, from which they can go on to the collections of `rooms`. If `tier` is below 0,
    // shows the tier that the player is working on.
    void ShowCollectionPopup(int collectionId, const std::vector<const GameContentRoom*>& rooms, int tier = -1,
        bool calledFromSagaTradeUpBtn = false);
    // Shows the player's current set at the end of a round. The collectibles that the player has won drop into it. The
    // player owns them only after claiming them.
    void ShowWon(const GameContentCollection& collection, const CollectibleDictionary& won);

    // IsCollectionCompleteStored returns whether a completed set of the collection still has to be celebrated. A screen
    // calls TakeStoredCollectionComplete before it celebrates the set. The player then gets the prize even if the
    // screen closes early.
    bool IsCollectionCompleteStored(int collectionId) const;
    std::optional<CompletedSet> TakeStoredCollectionComplete(int collectionId, int tier);
    // Stores a completed set again if its celebration was interrupted, so that it is celebrated later.
    void StoreCollectionComplete(CompletedSet completed) { _completed.push_back(std::move(completed)); }
    // Keeps prizes from opening popups by themselves until the returned subscription ends.
    stage::Subscription DontShowCompleteCollectionPopup();

private:
    void Initialize() override;
    void OnCollectionComplete(const pellavo::CollectionComplete& push);
    bool CanShowCompleteCollectionPopup() const;
    void ShowStoredCollectionCompletes();
    void SendMilestones(int achievementId) const;

    // The completed sets that haven't been celebrated yet.
    std::vector<CompletedSet> _completed;
    stage::Event<> _holders;
};

}  // namespace Engine
