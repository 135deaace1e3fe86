/*
 * Picks the sprite for a car or car part item by looking its id up in the catalogue, and hands ids
 * that the catalogue does not know to the base feature.
 */
#include "game/garage/car_items.h"

#include "framework/assets/asset_bundles_service.h"
#include "game/catalogue/car.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/game_content_model.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

STAGE_REGISTER(CarAvatarItemConfig);

void CarAvatarItemFeature::LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) {
    const auto* const car = GetFeature<GameContentFeature>()->GetGameContentModel().CarAvatars.Find(item.id());
    // A car without a default skin goes on to its rarity badge, even in the big style.
    if (const auto* const skin = car && style == Style::Big ? car->DefaultSkin() : nullptr)
        return void(GetAssetBundlesService()->LoadAsset<stage::Sprite>(skin->IconAssetName(), std::move(onLoaded)));
    const auto config = std::dynamic_pointer_cast<const CarAvatarItemConfig>(GetItemConfig());
    // Rarity counts from 1 here, so a rarity of 1 takes badge 0. A rarity of 0 would wrap round to
    // a huge index, which the size check below sends to the base feature.
    const std::size_t rarity = car ? static_cast<std::size_t>(car->Rarity) - 1 : 0;
    if (car && config && rarity < config->RarityBadges.size())
        GetCurrencySprite(config->RarityBadges[rarity], std::move(onLoaded));
    else BaseItemMapFeature::LoadItemSprite(item, style, std::move(onLoaded));
}

void CarAddonFeature::LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) {
    const auto* const addon = GetFeature<GameContentFeature>()->GetGameContentModel().CarAddons.Find(item.id());
    if (!addon) return BaseItemMapFeature::LoadItemSprite(item, style, std::move(onLoaded));
    GetAssetBundlesService()->LoadAsset<stage::Sprite>(addon->IconAssetName(), std::move(onLoaded));
}

}  // namespace Engine
