// What is collected in rooms and on continents, as far as the player has come with it.
#pragma once

#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/engine.h"

namespace Engine {

struct GameContentCollection;
struct GameContentContinent;
struct GameContentRoom;

class CollectionFeature final : public BaseFeature {
public:
    // Nothing when there is none.
    const GameContentCollection* TryGetCollection(int collectionId) const;
    // The one of which a tier is completed by this achievement.
    const GameContentCollection* TryGetCollection(const std::string& achievementId) const;

    int GetCollectionTier(const GameContentCollection& collection) const;

    // There is nothing to open yet.
    bool CanShowCollectionPopup() const { return false; }
    // Between these rooms the popup leads on. A tier below 0 means the player's own.
    void ShowCollectionPopup(int, const GameContentContinent&, const std::vector<const GameContentRoom*>&, int = -1) {}
};

}  // namespace Engine
