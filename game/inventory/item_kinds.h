// Where a bundle carries each kind, how it looks, and how it flies: one table for all of them.
#pragma once

#include <string>
#include <vector>

#include "game/inventory/item_type.h"

namespace pellavo {
class Items;
}

namespace Engine {

// Flies whatever picture it is given.
constexpr const char* CustomSpriteEffect = "CustomSpriteAnimationEffect";

struct ItemKind {
    ItemType Type;
    // Below the bundle's container: "currencies.coins".
    const char* List;
    // The asset with its looks. Some kinds share one.
    const char* Config;
    // The asset that flies to the counter. Nothing for what stays where it is.
    const char* Effect;
};

// Nothing for Unrecognized, and for numbers that stand for no kind.
const ItemKind* FindItemKind(ItemType type);

// The bundle's entries of this kind, as the message that they are: ItemCurrency, Item, Package and so on. Their source
// includes "protocol/sharedPackagesAndItems.pb.h".
template <class TItem>
std::vector<TItem> EntriesOf(const pellavo::Items& items, ItemType type);

// The sum of their amounts.
std::int64_t TotalOf(const pellavo::Items& items, ItemType type);

// Adds an entry of a kind that is counted, with an id where the kind has ids.
void AddEntry(pellavo::Items& items, ItemType type, std::int64_t amount, const std::string& id = {});

namespace ItemsTypeFinder {

// Whether the bundle has an entry of this kind, whatever its amount.
bool ContainsType(const pellavo::Items& items, ItemType type);

}  // namespace ItemsTypeFinder

}  // namespace Engine
