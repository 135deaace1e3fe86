// Friends, and whom the player does not want to hear from. So far nobody can make friends.
#pragma once

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/engine.h"

namespace Engine {

struct BlockedUser;

class BuddyFeature final : public BaseFeature {
public:
    // The mascot, who plays along like everybody else.
    static constexpr int MascotId = 42;

    stage::Event<> OnUserBlocked;

    bool IsYourBuddy(int /*userId*/) const { return false; }

    // The server has blocked him already.
    void AddBlockedUser(const BlockedUser& blockedUser);
};

}  // namespace Engine
