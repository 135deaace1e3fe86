#pragma once

#include <string>

namespace Engine {

// A friend.
struct BuddyUser {
    int UserId = 0;
    std::string Name;
    std::string ProfilePicture, Fbuid;
    bool IsFavorite = false;
    bool IsFbFriend = false;
    bool IsOnline = false;
};

}  // namespace Engine
