#pragma once

#include <cstdint>
#include <string>

#include "game/player/profile_picture.h"

namespace pellavo {
class BuddyFetchResponse_Buddy;
class SharedBuddyRoom;
}  // namespace pellavo

namespace Engine {

struct MailMessage;

// Where a player is playing. Players in the same instance of a room see each other.
struct BuddyRoom {
    BuddyRoom() = default;
    BuddyRoom(int roomId, std::string instanceId, bool state)
        : RoomId(roomId), InstanceId(std::move(instanceId)), State(state) {}
    explicit BuddyRoom(const pellavo::SharedBuddyRoom& room);

    int RoomId = 0;
    std::string InstanceId;
    // Whether the player is in that room right now.
    bool State = false;
};

// A friend, or a player who has sent a friend request.
struct BuddyUser {
    static BuddyUser Of(const pellavo::BuddyFetchResponse_Buddy& buddy);
    // The player who has sent the friend request in this letter.
    static BuddyUser Of(const MailMessage& letter);

    int UserId = 0;
    std::string Name;
    std::string ProfilePicture, Fbuid;
    bool IsFavorite = false;
    bool IsFbFriend = false;
    bool IsOnline = false;
    std::string LastName;
    int Level = 0;
    // The id of the private chat with this friend.
    std::string ChatSessionId;
    int UnreadCount = 0;
    // Milliseconds since 1970. 0 if not known.
    std::int64_t LastLoginAt = 0;
    Engine::BuddyRoom BuddyRoom;
    // Who may see this player's collections, as a PassportViewPermission.
    int PassportViewPermissionId = 0;
    // The id of the letter with the friend request. Empty for friends.
    std::string MailMessageId;

    // Name or LastName may be empty.
    const std::string& ShortName() const { return Name.empty() ? LastName : Name; }
    std::string FullName() const { return Name.empty() || LastName.empty() ? ShortName() : Name + ' ' + LastName; }
    bool IsMessageRequest() const { return !MailMessageId.empty(); }
    bool IsInTheRoom() const { return IsOnline && BuddyRoom.State && BuddyRoom.RoomId != 0; }
    PlayerPicture Picture() const { return {.PictureId = ProfilePicture, .Fbuid = Fbuid}; }
};

}  // namespace Engine
