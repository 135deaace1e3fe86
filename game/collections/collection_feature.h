// What is collected in rooms and on continents, as far as the player has come with it.
#pragma once

#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/engine.h"

namespace pellavo {
class CollectionComplete;
}

namespace Engine {

class CollectibleDictionary;
struct GameContentCollectible;
struct GameContentCollection;
struct GameContentContinent;
struct GameContentRoom;

class CollectionFeature final : public BaseFeature {
public:
    // Nothing when there is none.
    const GameContentCollection* TryGetCollection(int collectionId) const;
    // The one of which a tier is completed by this achievement.
    const GameContentCollection* TryGetCollection(const std::string& achievementId) const;

    // The one that the player is at.
    int GetCollectionTier(const GameContentCollection& collection) const;
    // The one that the achievement completes, or -1.
    int GetCollectionTier(const std::string& achievementId) const;

    // Not while a round is played or counted.
    bool CanShowCollectionPopup() const;
    // Between these rooms the popup will lead on. A tier below 0 means the player's own.
    void ShowCollectionPopup(int collectionId, const GameContentContinent& continent,
                             const std::vector<const GameContentRoom*>& rooms, int tier = -1);
    // After a round: the set with what it brought, which becomes the player's when he claims it.
    void ShowWon(const GameContentCollection& collection, const CollectibleDictionary& won);

    // There are enough doubles of it, and something comes after it.
    bool CanTradeUp(const GameContentCollectible& collectible) const;
    // Of the set that the player is at, until it is complete.
    bool CanTradeAny(const GameContentCollection& collection) const;

private:
    void Initialize() override;
    void OnCollectionComplete(const pellavo::CollectionComplete& push);
    void Celebrate();
    void SendMilestones(int achievementId) const;

    // Complete sets that the player has not been told of.
    std::vector<std::shared_ptr<const pellavo::CollectionComplete>> _completed;
};

}  // namespace Engine
