/*
 * The constructor for a server entry delegates to the one for single values, so both names are
 * lower-cased whichever way the record is made. Whoever compares text with them must lower-case
 * that text first.
 */
#include "game/player/blocked_user.h"

#include "protocol/cmdDataUserStateGetAfter.pb.h"
#include "stage/system/text.h"

namespace Engine {

BlockedUser::BlockedUser(std::string fbuid, const std::string& lastName, const std::string& name, int userId,
    std::string profilePicture, std::string profileImageName)
    : Fbuid(std::move(fbuid)),
      ProfilePicture(std::move(profilePicture)),
      LastName(stage::ToLower(lastName)),
      Name(stage::ToLower(name)),
      UserId(userId),
      ProfileImageName(std::move(profileImageName)) {}

BlockedUser::BlockedUser(const pellavo::UserStateGetAfterResponse_UserBlockedUsers& entry)
    : BlockedUser(entry.fbuid(), entry.lastname(), entry.name(), entry.blocked_user_id(), entry.profilepicture(),
          entry.profileimagename()) {}

}  // namespace Engine
