// The items of the treasure island: keys, parts of keys, and the token that boosts the bonus chest.
#pragma once

#include "game/inventory/item_feature.h"
#include "game/island/treasure_island_assets.h"

namespace Engine {

// An item of the island, with a different image in each event. The server sends the balance with the event, and
// TreasureIslandFeature sets it.
class TreasureIslandItemFeature : public BaseItemCurrencyFeature {
public:
    using SpriteOfEvent = std::shared_ptr<const stage::Sprite> TreasureIslandAssetConfig::*;
    TreasureIslandItemFeature(ItemType type, SpriteOfEvent sprite) : BaseItemCurrencyFeature(type), _sprite(sprite) {}

    void LoadItemSprite(const pellavo::ItemCurrency& item, Style style, SpriteCallback onLoaded) override;

private:
    bool FliesOwnIcon() const override { return true; }

    const SpriteOfEvent _sprite;
};

class TreasureIslandFragmentFeature final : public TreasureIslandItemFeature {
public:
    TreasureIslandFragmentFeature()
        : TreasureIslandItemFeature(
              ItemType::TreasureIslandKeyFragments, &TreasureIslandAssetConfig::KeyFragmentSprite) {}
};

class TreasureIslandKeyFeature final : public TreasureIslandItemFeature {
public:
    TreasureIslandKeyFeature()
        : TreasureIslandItemFeature(ItemType::TreasureIslandKeys, &TreasureIslandAssetConfig::KeySprite) {}
};

class TreasureIslandBonusChestBoostTokenFeature final : public TreasureIslandItemFeature {
public:
    TreasureIslandBonusChestBoostTokenFeature()
        : TreasureIslandItemFeature(
              ItemType::TreasureIslandBonusChestBoostToken, &TreasureIslandAssetConfig::BonusChestBoostToken) {}
    // Returns an empty text, because there is never more than one boost.
    std::string TextFormat(const ItemLayoutConfig&, std::int64_t) const override { return {}; }
};

}  // namespace Engine
