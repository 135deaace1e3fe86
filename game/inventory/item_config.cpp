/*
 * Finds an item's row style by linear search, so the first of several entries with the same style
 * wins.
 */
#include "game/inventory/item_config.h"

namespace Engine {

STAGE_REGISTER(ItemConfig);

const ItemStyle* ItemConfig::GetStyle(Style style) const {
    if (_itemStyles.empty()) return nullptr;
    const auto found = std::ranges::find(_itemStyles, style, &ItemStyle::Style);
    return found == _itemStyles.end() ? &_itemStyles.front() : &*found;
}

}  // namespace Engine
