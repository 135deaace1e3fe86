/*
 * Answers requests for collection icons, collectible descriptions and trades. Each callback runs
 * before the method returns, so callers must be ready for the answer during the call. Icons and
 * trades answer with a failure whose message names the cause or the id, and no method here changes
 * the player's collectibles.
 */
#include "game/collectibles/collectible_item_feature.h"

#include "protocol/cmdDataCollectibleTradeAll.pb.h"

namespace Engine {

void CollectibleItemFeature::LoadCollectionIcon(const GameContentCollection&, SpriteCallback onComplete) {
    onComplete(Result<stage::Sprite>::Failure("collections have no icons yet"));
}

void CollectibleItemFeature::GetCollectibleDescriptions(
    const std::vector<int>&, ResultCallbackOf<std::map<int, CollectibleDescriptionData>> onComplete) {
    // This is a success with an empty map, so callers must expect ids without an entry.
    onComplete(std::map<int, CollectibleDescriptionData>());
}

void CollectibleItemFeature::TradeUpCollectible(int collectibleId, ResultCallbackOf<TradeUpResponseData> onComplete) {
    onComplete(Result<TradeUpResponseData>::Failure("Failed to trade up " + std::to_string(collectibleId) + "!"));
}

void CollectibleItemFeature::TradeAllCollectibles(int collectionId, int,
                                                  ResultCallbackOf<TradeAllResponseData> onComplete) {
    onComplete(Result<TradeAllResponseData>::Failure(
        "Failed to trade all collectibles of the collection with id: " + std::to_string(collectionId) + "!"));
}

}  // namespace Engine
