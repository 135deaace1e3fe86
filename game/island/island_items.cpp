/*
 * Takes the item's image from the event's config through the member pointer, and leaves it to the
 * base class if the config or the image is missing.
 */
#include "game/island/island_items.h"

#include "game/island/treasure_island_feature.h"

namespace Engine {

void TreasureIslandItemFeature::LoadItemSprite(
    const pellavo::ItemCurrency& item, Style style, SpriteCallback onLoaded) {
    const auto* const config = GetFeature<TreasureIslandFeature>()->TryGetTreasureIslandConfig();
    if (config && config->*_sprite) return onLoaded(config->*_sprite);
    BaseItemCurrencyFeature::LoadItemSprite(item, style, std::move(onLoaded));
}

}  // namespace Engine
