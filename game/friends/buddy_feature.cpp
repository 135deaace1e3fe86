#include "game/friends/buddy_feature.h"

#include "game/friends/buddy_user.h"
#include "game/inbox/blocked_user.h"
#include "game/player/user_state_feature.h"

namespace Engine {

std::vector<std::shared_ptr<const BuddyUser>> BuddyFeature::Friends() const {
    return {std::make_shared<const BuddyUser>(
        BuddyUser{.UserId = MascotId, .Name = "The Messenger", .IsFavorite = true, .IsOnline = true})};
}

void BuddyFeature::AddBlockedUser(const BlockedUser& blockedUser) {
    GetFeature<UserStateFeature>()->TryAddBlockedUser(blockedUser);
    OnUserBlocked.Raise();
}

}  // namespace Engine
