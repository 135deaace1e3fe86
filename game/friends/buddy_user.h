#pragma once

#include <string>

namespace Engine {

// A friend.
struct BuddyUser {
    int UserId = 0;
    std::string Name;
};

}  // namespace Engine
