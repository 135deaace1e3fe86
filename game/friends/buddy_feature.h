// Friends, and whom the player does not want to hear from. So far the Messenger is his only one.
#pragma once

#include <memory>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/engine.h"

namespace Engine {

struct BlockedUser;
struct BuddyUser;

class BuddyFeature final : public BaseFeature {
public:
    // The mascot, who plays along like everybody else.
    static constexpr int MascotId = 42;

    stage::Event<> OnUserBlocked;

    std::vector<std::shared_ptr<const BuddyUser>> Friends() const;
    bool IsYourBuddy(int /*userId*/) const { return false; }

    // The server has blocked him already.
    void AddBlockedUser(const BlockedUser& blockedUser);
};

}  // namespace Engine
