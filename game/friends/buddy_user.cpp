/*
 * Builds friend records by copying fields from the server's messages and from mail letters.
 * Neither source says whether the player is online or where they play, so those fields keep their
 * defaults.
 */
#include "game/friends/buddy_user.h"

#include "game/mail/mail_message.h"
#include "protocol/cmdDataBuddyFetch.pb.h"
#include "protocol/sharedBuddyRoom.pb.h"
#include "protocol/sharedMailboxMessage.pb.h"

namespace Engine {

BuddyRoom::BuddyRoom(const pellavo::SharedBuddyRoom& room)
    : BuddyRoom(room.roomid(), room.instanceid(), room.state()) {}

// MailMessageId stays empty, so IsMessageRequest() is false for the result.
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

// Setting MailMessageId makes IsMessageRequest() true. LastLoginAt stays 0, which means not known.
// The letter's Record must not be null, because the chat id is read from it.
BuddyUser BuddyUser::Of(const MailMessage& letter) {
    return {.UserId = letter.senderId,
        .Name = letter.senderName,
        .ProfilePicture = letter.profilePicture,
        .Fbuid = letter.senderFbuid,
        .Level = letter.senderLevel,
        .ChatSessionId = letter.Record->chatsessionid(),
        .MailMessageId = letter.id};
}

}  // namespace Engine
