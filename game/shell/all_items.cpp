// Everything that a player can own, in the order in which it is loaded, asked and shown.
#include "framework/core/feature_resolver.h"
#include "game/boosters/timed_booster_feature.h"
#include "game/chests/chest_feature.h"
#include "game/chests/random_packages.h"
#include "game/collections/achievement_feature.h"
#include "game/collections/collectible_item_feature.h"
#include "game/garage/car_items.h"
#include "game/inventory/counted_features.h"
#include "game/inventory/currency_features.h"
#include "game/inventory/inventory_bingo_service.h"

namespace Engine {

template <class... TFeatures>
void InventoryBingoService::AddFeatures() {
    const auto features = GetFeatureResolver();
    const auto add = [&](auto feature) {
        features->Inject(feature);
        AddItemFeature(std::move(feature));
    };
    (add(std::make_shared<TFeatures>()), ...);
}

void InventoryBingoService::AddAllFeatures() {
    AddFeatures<BingoCreditFeature, CoinFeature, GemsFeature, PowerUpItemFeature, CarAvatarItemFeature,
        AvatarPictureFeature, WildcardFeature, AceFeature, UnlockedChestFeature, ChestFeature,
        TreasureIslandFragmentFeature, TreasureIslandKeyFeature, TreasureIslandBonusChestBoostTokenFeature,
        AccomplishmentPointsFeature, DailyCoinFeature, DailyBingoCreditFeature, CarAddonFeature, TimedBoosterFeature,
        WheelFeature, PowerUpRankFeature, TrophyFeature, CollectibleItemFeature, MinigameTokenFeature,
        MinigameMegaRewardProgressFeature, AchievementFeature, GoldenSpinTokenFeature, VoucherFeature,
        HighwayPassTokenFeature, HighwayPassDiamondFeature, HighwayPassPointsFeature,
        GlobalCollectionMegaRewardItemFeature, ActivatedWildcardFeature, GlobalCollectibleFeature,
        UnlockedGlobalCollectibleFeature, RandomPackageFeature, UnlockedRandomPackageFeature>();
}

}  // namespace Engine
