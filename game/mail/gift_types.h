// The kinds of gifts that friends can send each other every day.
#pragma once

#include <string>
#include <vector>

#include "game/inventory/item_type.h"

namespace Engine {

struct GiftKind {
    // The name that letters use for the gift, such as "coin".
    const char* Type;
    ItemType Item;
    // The gift's id in limits and in the gift center. Lists of gifts are sorted by this id.
    int Id;
};

// A count and its limit, such as 3 of 5 gifts.
struct MessageLimit {
    int Count = 0;
    int Limit = 0;
    bool IsReached() const { return Count >= Limit; }
};

namespace InboxUtils {

const std::vector<GiftKind>& GiftKinds();
// These return null if the argument isn't a kind of gift.
const GiftKind* FindGiftKind(const std::string& giftType);
const GiftKind* FindGiftKind(ItemType type);
// If the argument isn't a kind of gift, GetGiftType returns Unrecognized, and GetGiftTypeId returns a number above all
// ids.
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
