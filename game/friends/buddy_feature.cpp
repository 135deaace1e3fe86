#include "game/friends/buddy_feature.h"

#include "framework/core/socket_service.h"
#include "game/friends/buddy_user.h"
#include "game/inbox/blocked_user.h"
#include "game/inbox/inbox_feature.h"
#include "game/player/user_state_feature.h"
#include "protocol/cmdDataBuddyRemove.pb.h"

namespace Engine {

std::vector<std::shared_ptr<const BuddyUser>> BuddyFeature::Friends() const {
    return {std::make_shared<const BuddyUser>(BuddyUser{.UserId = MascotId,
                                                        .Name = "The Messenger",
                                                        .ProfilePicture = "messenger",
                                                        .IsFavorite = true,
                                                        .IsOnline = true})};
}

void BuddyFeature::RequestAddBuddy(int userId, ResultCallback onRequested) {
    GetFeature<InboxFeature>()->SendRequest(
        {.Type = "buddy", .Receivers = {userId}, .Origin = "passport"},
        WhileAlive([this, userId, onRequested = std::move(onRequested)](const Result<>& sent) {
            if (sent.Success()) _asked.insert(userId);
            onRequested(sent);
        }));
}

void BuddyFeature::RequestToRemoveBuddy(int userId, ResultCallback onRemoved) {
    pellavo::BuddyRemoveRequest request;
    request.set_userid(userId);
    GetSocketService()->Emit<pellavo::BuddyRemoveResponse>(request, std::move(onRemoved));
}

void BuddyFeature::AddBlockedUser(const BlockedUser& blockedUser) {
    GetFeature<UserStateFeature>()->TryAddBlockedUser(blockedUser);
    OnUserBlocked.Raise();
}

}  // namespace Engine
