/*
 * Looks up gift kinds in one fixed table, by letter name or by item type, and builds the sentences
 * that list friends. The lookups by name go through the item type to reach the id, and the
 * sentences share GetUsersString.
 */
#include "game/mail/gift_types.h"

#include <algorithm>

#include "game/inventory/inventory_bingo_service.h"

namespace Engine::InboxUtils {

namespace {

// Both the list of names and the count of the others use this, so they always add up.
constexpr std::size_t NamesWrittenOut = 3;

}  // namespace

const std::vector<GiftKind>& GiftKinds() {
    // The table is static and constant, so pointers from FindGiftKind stay valid.
    static const std::vector<GiftKind> kinds{
        {"coin", ItemType::Coins, 1},
        {"bingoCredit", ItemType::BingoCredits, 2},
        {"powerUpRank", ItemType::PowerUpRank, 3},
    };
    return kinds;
}

const GiftKind* FindGiftKind(const std::string& giftType) {
    for (const GiftKind& kind : GiftKinds())
        if (giftType == kind.Type) return &kind;
    return nullptr;
}

const GiftKind* FindGiftKind(ItemType type) {
    for (const GiftKind& kind : GiftKinds())
        if (type == kind.Item) return &kind;
    return nullptr;
}

ItemType GetGiftType(const std::string& giftType) {
    const GiftKind* const kind = FindGiftKind(giftType);
    return kind ? kind->Item : ItemType::Unrecognized;
}

int GetGiftTypeId(const std::string& giftType) { return GetGiftTypeId(GetGiftType(giftType)); }
int GetGiftTypeId(ItemType type) {
    // The ids in the table end at 3, so this one matches no gift and sorts last.
    constexpr int NoPresent = 5;
    const GiftKind* const kind = FindGiftKind(type);
    return kind ? kind->Id : NoPresent;
}

std::string GetUsersString(const std::vector<std::string>& names, bool addEtc) {
    // Only two names are joined by "and". Three give "Ann, Bo, Cy".
    if (names.size() == 2) return names[0] + " and " + names[1];
    std::string text;
    for (std::size_t i = 0; i < std::min(names.size(), NamesWrittenOut); ++i) text += (i ? ", " : "") + names[i];
    return addEtc && names.size() > NamesWrittenOut ? text + " and others" : text;
}

std::string GetSendersString(const std::vector<std::string>& names) {
    // The ending is left out here, because an exact count follows: five names give "and 2 other
    // friends".
    std::string text = GetUsersString(names, false);
    if (names.size() <= NamesWrittenOut) return text;
    const std::size_t others = names.size() - NamesWrittenOut;
    return text + " and " + std::to_string(others) + " other friend" + (others > 1 ? "s" : "");
}

std::string GetSendMessage(ItemType gift, const std::vector<std::string>& names) {
    // One friend gets "a" and the singular name of the gift, several get the plural.
    const bool isPlural = names.size() > 1;
    return std::string("You sent ") + (isPlural ? "" : "a ") + InventoryBingoService::GetGiftName(gift, isPlural) +
           " to " + GetUsersString(names, true);
}

}  // namespace Engine::InboxUtils
