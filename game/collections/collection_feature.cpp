#include "game/collections/collection_feature.h"

#include "game/catalogue/collection.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/game_content_model.h"
#include "game/collectibles/collectible_item_feature.h"

namespace Engine {

const GameContentCollection* CollectionFeature::TryGetCollection(int collectionId) const {
    return GetFeature<GameContentFeature>()->GetGameContentModel().CollectionsById.Find(collectionId);
}

const GameContentCollection* CollectionFeature::TryGetCollection(const std::string& achievementId) const {
    for (const GameContentCollection* collection : GetFeature<GameContentFeature>()->GetGameContentModel().Collections)
        for (const auto& [tier, achievement] : collection->RollingGroupsCompletionAchievementIds)
            if (achievement == achievementId) return collection;
    return nullptr;
}

int CollectionFeature::GetCollectionTier(const GameContentCollection& collection) const {
    return GetFeature<CollectibleItemFeature>()->GetCurrentTier(collection).Tier;
}

}  // namespace Engine
