// What is collected in rooms and on continents, as far as the player has come with it.
//
//     // Anybody's collection, and one set on a screen of your own, with trades and celebration.
//     GetFeature<CollectionFeature>()->ShowCollectionPopup(collection, holdings, isMine);
//     _set = ShowSet(*this, *View()->_place, collectionData);
//
// A set's prize waits here until somebody shows it. A screen that celebrates sets itself takes it out with
// TakeStoredCollectionComplete, and keeps a DontShowCompleteCollectionPopup().
#pragma once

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

// A set that the player has just made whole, and its prize.
struct CompletedSet {
    int CollectionId = 0;
    int Tier = 0;
    int AchievementId = 0;
    // Without the chests of a saga's set: its road gives them.
    std::shared_ptr<PendingReward> Reward;
    // It will celebrate the set, unless another one does so first.
    std::weak_ptr<CollectionPopupController> Popup;
};

// What a saga's road gives, and no screen beside it.
pellavo::Items TakeChests(pellavo::Items& items);

class CollectionFeature final : public BaseFeature {
public:
    // It is stored by now. Whoever shows this set celebrates it.
    stage::Event<const CompletedSet&> OnSetCompleted;
    // A collection that was opened from a saga's trade button has closed, with its prize claimed.
    stage::Event<> OnCollectionFromSagaTradeUpBtnClosed;

    const std::vector<const GameContentCollection*>& Collections() const;
    // Nothing when there is none.
    const GameContentCollection* TryGetCollection(int collectionId) const;
    // The one of which a tier is completed by this achievement.
    const GameContentCollection* TryGetCollection(const std::string& achievementId) const;

    // The set that the player is at, or whoever holds these.
    int GetCollectionTier(const GameContentCollection& collection) const;
    int GetCollectionTier(const GameContentCollection& collection, const CollectibleDictionary& userCollectibles) const;
    // The one that the achievement completes, or -1.
    int GetCollectionTier(const std::string& achievementId) const;

    // The room that it comes from, or the one that the player was in last: its postcard and its host.
    std::shared_ptr<const LobbyRoomIdConfig> LookOfRoom(const GameContentCollection& collection) const;
    // Of the theme: what his ball is painted in.
    std::string ColorOfHost(const GameContentCollection& collection) const;

    // Anybody's collection, over whatever is open.
    void ShowCollectionPopup(
        const GameContentCollection& collection, const CollectibleDictionary& userCollectibles, bool isMine);
    // The player's own. Between these rooms the popup will lead on. A tier below 0 means the one that he is at.
    void ShowCollectionPopup(int collectionId, const std::vector<const GameContentRoom*>& rooms, int tier = -1,
        bool calledFromSagaTradeUpBtn = false);
    // After a round: the set with what it brought, which becomes the player's when he claims it.
    void ShowWon(const GameContentCollection& collection, const CollectibleDictionary& won);

    // Prizes that wait to be shown. Whoever takes one out shows it; then it is deposited, whatever becomes of the
    // screen.
    bool IsCollectionCompleteStored(int collectionId) const;
    std::optional<CompletedSet> TakeStoredCollectionComplete(int collectionId, int tier);
    // Something came between: it is celebrated again as soon as there is time.
    void StoreCollectionComplete(CompletedSet completed) { _completed.push_back(std::move(completed)); }
    // For as long as somebody keeps it, no prize opens a popup by itself.
    stage::Subscription DontShowCompleteCollectionPopup();

private:
    void Initialize() override;
    void OnCollectionComplete(const pellavo::CollectionComplete& push);
    bool CanShowCompleteCollectionPopup() const;
    void ShowStoredCollectionCompletes();
    void SendMilestones(int achievementId) const;

    // Oldest first.
    std::vector<CompletedSet> _completed;
    stage::Event<> _holders;
};

}  // namespace Engine
