#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "game/friends/buddy_feature.h"

namespace Engine {

struct FriendOrder {
    // Only those whose name has this in it, whatever its case.
    std::string Search;
    // Milliseconds since 1970. Whoever was here within a day comes before those who were not.
    std::int64_t Now = 0;
    // The mascot stands at one end.
    int MascotId = 0;
    bool IsMascotFirst = false;
};

// Who asks to be friends comes first, then who has written, who is here, and who was here lately.
std::vector<BuddyFeature::Buddy> ArrangeFriends(std::vector<BuddyFeature::Buddy> friends, const FriendOrder& order);

// By name, favourites first. In a search only those who have it in their name, and the earlier it is there, the better.
std::vector<BuddyFeature::Buddy> FindFriends(std::vector<BuddyFeature::Buddy> friends, const std::string& search);

}  // namespace Engine
