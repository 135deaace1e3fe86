// Friends, and whom the player does not want to hear from. So far the Messenger is his only one.
#pragma once

#include <memory>
#include <set>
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
    bool IsYourBuddy(int userId) const { return TryGetBuddy(userId) != nullptr; }
    // Nothing for somebody who is no friend.
    const BuddyUser* TryGetBuddy(int /*userId*/) const { return nullptr; }
    bool IsPendingToAddBuddy(int userId) const { return _asked.contains(userId); }

    // Both call back once, when the server has answered.
    void RequestAddBuddy(int userId, ResultCallback onRequested);
    void RequestToRemoveBuddy(int userId, ResultCallback onRemoved);

    // The server has blocked him already.
    void AddBlockedUser(const BlockedUser& blockedUser);

private:
    // Who have not answered yet.
    std::set<int> _asked;
};

}  // namespace Engine
