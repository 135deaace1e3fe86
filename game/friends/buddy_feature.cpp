#include "game/friends/buddy_feature.h"

#include "game/inbox/blocked_user.h"
#include "game/player/user_state_feature.h"

namespace Engine {

void BuddyFeature::AddBlockedUser(const BlockedUser& blockedUser) {
    GetFeature<UserStateFeature>()->TryAddBlockedUser(blockedUser);
    OnUserBlocked.Raise();
}

}  // namespace Engine
