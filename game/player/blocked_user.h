// A player whom the local player has blocked.
#pragma once

#include <string>

namespace pellavo {
class UserStateGetAfterResponse_UserBlockedUsers;
}

namespace Engine {

struct BlockedUser {
    // Names are kept in lower case.
    BlockedUser(std::string fbuid, const std::string& lastName, const std::string& name, int userId,
        std::string profilePicture, std::string profileImageName);
    explicit BlockedUser(const pellavo::UserStateGetAfterResponse_UserBlockedUsers& entry);

    std::string Fbuid;
    std::string ProfilePicture;
    std::string LastName;
    std::string Name;
    int UserId;
    std::string ProfileImageName;
};

}  // namespace Engine
