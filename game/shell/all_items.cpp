/*
 * Creates one feature for each kind of item and hands it first to the feature resolver and then to
 * the inventory, which share the same object. A new kind joins by being named in AddAllItems. The
 * resolver and the inventory have to be registered before that call, because the helper requires
 * both.
 */
#include "game/shell/all_items.h"

#include "framework/core/feature_resolver.h"
#include "game/album/album_items.h"
#include "game/boosters/timed_booster_feature.h"
#include "game/cars/car_items.h"
#include "game/chests/chest_feature.h"
#include "game/chests/random_packages.h"
#include "game/collections/achievement_feature.h"
#include "game/collections/collectible_item_feature.h"
#include "game/daily/daily_items.h"
#include "game/inventory/currency_features.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/items_by_id.h"
#include "game/island/island_items.h"
#include "game/minigames/tokens/token_items.h"
#include "game/season/season_items.h"

namespace Engine {

namespace {

// Works strictly from left to right: for Add<A, B>, A is created, injected and added before B is
// created. That keeps the order of the list in AddAllItems.
template <class... TFeatures>
void Add(const ServiceResolver& services) {
    const auto features = services.Require<FeatureResolver>();
    const auto inventory = services.Require<InventoryBingoService>();
    const auto add = [&](auto feature) {
        // Inject first: the next line moves the pointer away, and nothing would be left to inject.
        features->Inject(feature);
        inventory->Add(std::move(feature));
    };
    (add(std::make_shared<TFeatures>()), ...);
}

}  // namespace

// Items are loaded and queried in this order. Rewards show them in the order of assets/inventory/TypeOrder.json.
void AddAllItems(const ServiceResolver& services) {
    // Each type needs a constructor without arguments, since the helper passes none.
    Add<BingoCreditFeature, CoinFeature, GemsFeature, PowerUpItemFeature, CarAvatarItemFeature, AvatarPictureFeature,
        WildcardFeature, AceFeature, UnlockedChestFeature, ChestFeature, TreasureIslandFragmentFeature,
        TreasureIslandKeyFeature, TreasureIslandBonusChestBoostTokenFeature, AccomplishmentPointsFeature,
        DailyCoinFeature, DailyBingoCreditFeature, CarAddonFeature, TimedBoosterFeature, WheelFeature,
        PowerUpRankFeature, TrophyFeature, CollectibleItemFeature, MinigameTokenFeature,
        MinigameMegaRewardProgressFeature, AchievementFeature, GoldenSpinTokenFeature, VoucherFeature,
        HighwayPassTokenFeature, HighwayPassDiamondFeature, HighwayPassPointsFeature,
        GlobalCollectionMegaRewardItemFeature, ActivatedWildcardFeature, GlobalCollectibleFeature,
        UnlockedGlobalCollectibleFeature, RandomPackageFeature, UnlockedRandomPackageFeature>(services);
}

}  // namespace Engine
