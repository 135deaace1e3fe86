/*
 * Looks up kinds of items in one constant table, and uses the path stored there to read or write a
 * bundle's entries through protobuf reflection. The functions that read go through FindList, which
 * follows the path and gives up at the first message that isn't set, so an absent kind reads as an
 * empty list, as 0 or as false. AddEntry follows the same path, but creates what is missing. This
 * way one piece of code serves kinds whose entries are different protobuf messages. The price is
 * that a misspelt name compiles, and throws a std::logic_error once a call reaches it.
 */
#include "game/inventory/item_kinds.h"

#include <stdexcept>

#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/system/numbers.h"

namespace Engine {

namespace {

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;

// The order of the rows doesn't matter, because lookups compare Type. Of two rows with the same
// Type, only the first would be found. Each part of a path must be spelled exactly like the
// protobuf field that it names. A kind without a row reads as empty, and AddEntry refuses it.
constexpr ItemKind Kinds[] = {
    {ItemType::Coins, "currencies.coins", "CoinConfig", "CoinAnimationEffect"},
    {ItemType::BingoCredits, "currencies.bingoCredits", "BingoCreditConfig", "BingoCreditAnimationEffect"},
    {ItemType::PowerUp, "artifacts.powerups", "PowerUpItemConfig", "PowerUpAnimationEffect"},
    {ItemType::PowerUpRank, "artifacts.powerupRanks", "PowerUpItemConfig", "PowerUpAnimationEffect"},
    {ItemType::Chest, "artifacts.chests", "ChestConfig", CustomSpriteEffect},
    {ItemType::TimeBoost, "timedBoosters", "TimedBoosterConfig", CustomSpriteEffect},
    {ItemType::Wheel, "artifacts.wheels", "WheelConfig", "SpinAnimationEffectHigh"},
    {ItemType::Trophies, "currencies.trophies", "TrophyConfig", "TrophyAnimationEffect"},
    {ItemType::MinigameToken, "artifacts.minigameTokens", "MinigameTokenConfig", "MinigameTokenAnimationEffect"},
    {ItemType::MinigameMegaRewardProgressToken, "artifacts.squareMinigameRewardProgress",
        "MinigameMegaRewardProgressConfig", nullptr},
    {ItemType::Collectible, "artifacts.collectibles", "CollectibleItemConfig", "CollectibleAnimationEffect"},
    {ItemType::DailyCoin, "currencies.dailyCoins", "DailyCoinConfig", CustomSpriteEffect},
    {ItemType::DailyBingoCredit, "currencies.dailyBingoCredits", "DailyBingoCreditConfig", CustomSpriteEffect},
    {ItemType::Achievement, "artifacts.achievements", "AchievementConfig", nullptr},
    {ItemType::CarAvatar, "artifacts.carAvatars", "CarAvatarItemConfig", CustomSpriteEffect},
    {ItemType::CarAddon, "artifacts.carAddons", "CarAddonConfig", "CustomPrefabAnimationEffect"},
    {ItemType::Gems, "currencies.gems", "GemsConfig", "GemAnimationEffect"},
    {ItemType::GoldenSpinToken, "currencies.goldenSpinTokens", "GoldenSpinTokenConfig",
        "GoldenSpinTokenAnimationEffect"},
    {ItemType::ProfilePicture, "artifacts.profilePictures", "ProfilePictureConfig", nullptr},
    {ItemType::AccomplishmentPoints, "currencies.accomplishmentPoints", "AccomplishmentPointsConfig", nullptr},
    {ItemType::Card, "cards", nullptr, nullptr},
    {ItemType::Xp, "currencies.xp", nullptr, "ExperienceAnimationEffect"},
    {ItemType::Voucher, "currencies.voucherCents", "VoucherConfig", "VoucherAnimationEffect"},
    {ItemType::Ace, "currencies.aces", "AceConfig", "AceAnimationEffect"},
    {ItemType::GlobalCollectionMegaReward, "currencies.megaRewardTokens", "GlobalCollectionMegaRewardConfig",
        "MegaRewardAnimationEffect"},
    {ItemType::GlobalCollectible, "artifacts.globalCollectibles", "CollectibleItemConfig", CustomSpriteEffect},
    {ItemType::UnlockedGlobalCollectible, "unlockedGlobalCollectibles", "CollectibleItemConfig", nullptr},
    {ItemType::ActivatedWildcard, "activatedWildcards", "CollectibleItemConfig", nullptr},
    {ItemType::RandomPackage, "artifacts.randomPackages", "RandomPackageConfig", nullptr},
    {ItemType::UnlockedRandomPackage, "unlockedRandomPackages", "RandomPackageConfig", nullptr},
    {ItemType::UnlockedChest, "unlockedChests", "CollectibleItemConfig", nullptr},
    {ItemType::Wildcard, "artifacts.wildcards", "WildcardConfig", CustomSpriteEffect},
    {ItemType::HighwayPassToken, "artifacts.highwayPassTokens", "HighwayPassTokenConfig", nullptr},
    {ItemType::HighwayPassPoints, "currencies.highwayPassPoints", "HighwayPassPointsConfig", "HwpKeyAnimationEffect"},
    {ItemType::HighwayPassDiamondToken, "artifacts.premiumHighwayPassTokens", "HighwayPassTokenConfig", nullptr},
    {ItemType::TreasureIslandKeyFragments, "currencies.treasureIslandKeyFragments", "TreasureIslandFragmentConfig",
        "TreasureIslandFragmentAnimationEffect"},
    {ItemType::TreasureIslandKeys, "currencies.treasureIslandKeys", "TreasureIslandKeyConfig",
        "TreasureIslandKeyAnimationEffect"},
    {ItemType::TreasureIslandBonusChestBoostToken, "currencies.treasureIslandBonusChestPaidRewardEntitlements",
        "TreasureIslandKeyConfig", "TreasureIslandBonusChestBoostTokenAnimationEffect"},
};

// Reflection needs a valid descriptor, so an unknown name throws here instead of passing on a null
// pointer. The descriptor belongs to the message's type rather than to the message, so TotalOf can
// look it up once and use it for the whole loop.
const FieldDescriptor& Field(const Message& message, std::string_view name) {
    const FieldDescriptor* const field = message.GetDescriptor()->FindFieldByName(std::string(name));
    if (!field) throw std::logic_error(message.GetTypeName() + " has no field \"" + std::string(name) + "\"");
    return *field;
}

// Calls `step` with the parts of a dotted path from left to right, until it returns false.
// "currencies.coins" gives "currencies" and then "coins", while "cards" is a single part.
template <class Step>
void Walk(std::string_view path, const Step& step) {
    // For "currencies.coins", `end` is first 10, so the rest starts at 11. In the last part no dot
    // is found: `end` is npos, `end + 1` wraps to 0, the path stays as it is, and the condition
    // ends the loop.
    for (std::size_t end = 0; end != std::string_view::npos; path = path.substr(std::min(end + 1, path.size()))) {
        end = path.find('.');
        if (!step(path.substr(0, end))) return;
    }
}

// The message that holds the bundle's entries of this kind. Null if the bundle doesn't have it.
const Message* FindList(const pellavo::Items& items, ItemType type) {
    const ItemKind* const kind = FindItemKind(type);
    if (!kind || !items.has_container()) return nullptr;
    const Message* place = &items.container();
    Walk(kind->List, [&](std::string_view name) {
        const FieldDescriptor& field = Field(*place, name);
        const auto& reflection = *place->GetReflection();
        // An unset field makes `place` null, and the false returned below then stops the walk
        // before the next step would dereference it.
        place = reflection.HasField(*place, &field) ? &reflection.GetMessage(*place, &field) : nullptr;
        return place != nullptr;
    });
    // Points into `items`, so it must not be used after the bundle is changed or destroyed.
    return place;
}

}  // namespace

const ItemKind* FindItemKind(ItemType type) {
    const auto found = std::ranges::find(Kinds, type, &ItemKind::Type);
    // A search without a match ends one past the last row, which must not be dereferenced, so it
    // becomes null. Other results point into the constant table and stay valid as long as the
    // program runs.
    return found == std::end(Kinds) ? nullptr : found;
}

std::string IconOf(ItemType type) {
    switch (type) {
        case ItemType::Coins: return "coins";
        case ItemType::BingoCredits: return "credits";
        case ItemType::Gems: return "gems";
        case ItemType::Xp: return "xp";
        case ItemType::Trophies: return "trophy";
        case ItemType::PowerUp: return "power-ups";
        case ItemType::Collectible: return "collectible";
        // Kinds that have a row in the table come here too, such as Chest and Wheel. An empty name
        // therefore doesn't mean that the type is unknown.
        default: return {};
    }
}

// TItem must be the message type of the list's "data" field, because the entries are read as that
// type without a conversion. The result holds copies, so it stays usable when the bundle changes.
template <class TItem>
std::vector<TItem> EntriesOf(const pellavo::Items& items, ItemType type) {
    const Message* const list = FindList(items, type);
    if (!list) return {};
    const auto& entries = list->GetReflection()->GetRepeatedPtrField<TItem>(*list, &Field(*list, "data"));
    return {entries.begin(), entries.end()};
}

// The template's body is in this source file, so other files can link only with the message types
// listed here. A new type of entry needs its own line.
template std::vector<pellavo::ItemCurrency> EntriesOf(const pellavo::Items&, ItemType);
template std::vector<pellavo::Item> EntriesOf(const pellavo::Items&, ItemType);
template std::vector<pellavo::ItemTimedBooster> EntriesOf(const pellavo::Items&, ItemType);
template std::vector<pellavo::ItemActivatedWildcard> EntriesOf(const pellavo::Items&, ItemType);
template std::vector<pellavo::Package> EntriesOf(const pellavo::Items&, ItemType);

// Reads the amounts by field name, so it needs no TItem and works for every entry type with a
// 64-bit "amount". Two entries of 500 and 250 give 750.
std::int64_t TotalOf(const pellavo::Items& items, ItemType type) {
    const Message* const list = FindList(items, type);
    if (!list) return 0;
    const FieldDescriptor& entries = Field(*list, "data");
    std::int64_t total = 0;
    for (int i = 0; i < list->GetReflection()->FieldSize(*list, &entries); ++i) {
        const Message& entry = list->GetReflection()->GetRepeatedMessage(*list, &entries, i);
        // A plain + that overflowed a std::int64_t would be undefined behaviour.
        total = stage::WrappingAdd(total, entry.GetReflection()->GetInt64(entry, &Field(entry, "amount")));
    }
    return total;
}

// Appends without looking for an entry to merge with: adding 5 coins and then 3 leaves two
// entries, and TotalOf gives 8. A type without a row in the table throws before the bundle is
// touched.
void AddEntry(pellavo::Items& items, ItemType type, std::int64_t amount, const std::string& id) {
    const ItemKind* const kind = FindItemKind(type);
    if (!kind) throw std::invalid_argument("bundles can't contain items of the type " + stage::EnumName(type));
    Message* place = items.mutable_container();
    Walk(kind->List, [&](std::string_view name) {
        // MutableMessage creates a message that isn't set yet, so there is no null to stop at and
        // the walk runs to the end of the path.
        place = place->GetReflection()->MutableMessage(place, &Field(*place, name));
        return true;
    });
    Message& entry = *place->GetReflection()->AddMessage(place, &Field(*place, "data"));
    entry.GetReflection()->SetInt64(&entry, &Field(entry, "amount"), amount);
    // The field is looked up only if there is an id, because Field throws for entries that have no
    // "id".
    if (!id.empty()) entry.GetReflection()->SetString(&entry, &Field(entry, "id"), id);
}

bool ItemsTypeFinder::ContainsType(const pellavo::Items& items, ItemType type) {
    const Message* const list = FindList(items, type);
    // The list can be set and still have no entries, so a check for null isn't enough.
    return list && list->GetReflection()->FieldSize(*list, &Field(*list, "data")) > 0;
}

}  // namespace Engine
