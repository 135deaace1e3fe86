#include "game/friends/buddy_user.h"

#include "protocol/cmdDataBuddyFetch.pb.h"
#include "protocol/sharedBuddyRoom.pb.h"

namespace Engine {

BuddyRoom::BuddyRoom(const pellavo::SharedBuddyRoom& room)
    : BuddyRoom(room.roomid(), room.instanceid(), room.state()) {}

BuddyUser BuddyUser::Of(const pellavo::BuddyFetchResponse_Buddy& buddy) {
    return {.UserId = buddy.id(),
            .Name = buddy.name(),
            .ProfilePicture = buddy.profilepicture(),
            .Fbuid = buddy.fbuid(),
            .IsFavorite = buddy.is_favorite(),
            .IsFbFriend = buddy.is_fb_friend(),
            .LastName = buddy.lastname(),
            .Level = buddy.level(),
            .ChatSessionId = buddy.chatsessionid(),
            .LastLoginAt = buddy.lastloginat(),
            .PassportViewPermissionId = buddy.passport_view_permission_id()};
}

}  // namespace Engine
