// A table of all kinds of items: where a bundle holds them, how they look, and how they fly.
#pragma once

#include <string>
#include <vector>

#include "game/inventory/item_type.h"

namespace pellavo {
class Items;
}

namespace Engine {

// An effect that lets any sprite fly.
constexpr const char* CustomSpriteEffect = "CustomSpriteAnimationEffect";

struct ItemKind {
    ItemType Type;
    // The path from the bundle's container to the kind's entries, such as "currencies.coins".
    const char* List;
    // The name of the ItemConfig, which several kinds may share. Null if the kind is never shown as a row.
    const char* Config;
    // The name of the template that flies to the counter. Null for kinds that don't fly.
    const char* Effect;
};

// Null for Unrecognized, and for numbers that aren't in the enumeration.
const ItemKind* FindItemKind(ItemType type);

// Returns the name of the kind's icon, for GetCurrencySprite. Empty except for common rewards, such as coins, XP and
// trophies.
std::string IconOf(ItemType type);

// The bundle's entries of this kind. TItem is their protocol message: ItemCurrency, Item, Package and so on. Callers
// include "protocol/sharedPackagesAndItems.pb.h".
template <class TItem>
std::vector<TItem> EntriesOf(const pellavo::Items& items, ItemType type);

// The sum of the amounts of the bundle's entries of this kind.
std::int64_t TotalOf(const pellavo::Items& items, ItemType type);

// Adds an entry with an amount, and with an id if the kind has ids.
void AddEntry(pellavo::Items& items, ItemType type, std::int64_t amount, const std::string& id = {});

namespace ItemsTypeFinder {

// Whether the bundle has an entry of this kind, even one with amount 0.
bool ContainsType(const pellavo::Items& items, ItemType type);

}  // namespace ItemsTypeFinder

}  // namespace Engine
