// What friends give each other every day.
#pragma once

#include <string>
#include <vector>

#include "game/inventory/item_type.h"

namespace Engine {

struct GiftKind {
    // As letters call it.
    const char* Type;
    ItemType Item;
    // As limits and the gift center call it. Presents stand in this order.
    int Id;
    const char* Icon;
};

namespace InboxUtils {

const std::vector<GiftKind>& GiftKinds();
// Nothing for what is no present.
const GiftKind* FindGiftKind(const std::string& giftType);
const GiftKind* FindGiftKind(ItemType type);
// Unrecognized for what is no present. Its id comes after all others.
ItemType GetGiftType(const std::string& giftType);
int GetGiftTypeId(const std::string& giftType);
int GetGiftTypeId(ItemType type);

// "Ann, Bo, Cy and others"
std::string GetUsersString(const std::vector<std::string>& names, bool addEtc);
// "Ann, Bo, Cy and 2 other friends"
std::string GetSendersString(const std::vector<std::string>& names);
// "You sent Coins to Ann and Bo"
std::string GetSendMessage(ItemType gift, const std::vector<std::string>& names);

}  // namespace InboxUtils

}  // namespace Engine
