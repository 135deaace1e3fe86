// An island that rises now and then, with treasures to dig for. So far it stays below the sea.
#pragma once

#include "framework/core/base_feature.h"
#include "framework/engine.h"
#include "stage/core/event.h"

namespace pellavo {
class ShopGetResponse_Shop_Segment_SegmentItem;
class ShopPurchaseConsume;
}  // namespace pellavo

namespace Engine {

class GameContentShopPack;
class TreasureIslandAssetConfig;

class TreasureIslandFeature final : public BaseFeature {
public:
    stage::Event<> OnTreasureIslandEnabled, OnTreasureIslandEnded;

    // The player can find its keys in this room.
    bool IsActiveInRoom(int) const { return false; }
    // Nothing while there is no event.
    const TreasureIslandAssetConfig* TryGetTreasureIslandConfig() const { return nullptr; }

    // The shop has sales that only count on the island. Whoever can't go there neither sees them nor gets what they
    // bring: the first takes them from an offer and remembers it, the second takes their goods from its delivery.
    void ClearFeaturesSaleWhileFeaturesInactive(pellavo::ShopGetResponse_Shop_Segment_SegmentItem&,
                                                const GameContentShopPack&) {}
    void ClearTiItemsWhileFeaturesInactive(pellavo::ShopPurchaseConsume&) {}
    // Offers are about to come anew.
    void OnShopPreUpdated() {}
};

}  // namespace Engine
