#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "game/friends/buddy_feature.h"

namespace Engine {

struct FriendOrder {
    // Keeps only friends whose name contains this text. Ignores case and accents.
    std::string Search;
    // The current time, in milliseconds since 1970. Offline friends who were online within the last day come before the
    // other offline friends.
    std::int64_t Now = 0;
    // The Messenger, who is the first or the last in the list, except during a search.
    int MascotId = 0;
    bool IsMascotFirst = false;
};

// Sorts friend requests first, then friends with unread messages, then friends who are online, and then the others.
// During a search, sorts only by name.
std::vector<BuddyFeature::Buddy> ArrangeFriends(std::vector<BuddyFeature::Buddy> friends, const FriendOrder& order);

// Sorts friends by name, favourites first. During a search, keeps only those whose name contains the text, and sorts
// them by where it appears.
std::vector<BuddyFeature::Buddy> FindFriends(std::vector<BuddyFeature::Buddy> friends, const std::string& search);

}  // namespace Engine
