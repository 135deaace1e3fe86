#pragma once

#include "framework/engine.h"
#include "framework/ui/controller.h"
#include "game/player/blocked_user.h"

namespace Engine {

// Blocks a player. `known` is what the screen knows about them. It is used until the server has sent their passport.
class BlockBuddyController final : public BaseController<> {
public:
    explicit BlockBuddyController(BlockedUser known) : _user(std::move(known)) {}

private:
    void OnInitialize(ResultCallback operationComplete) override;

    BlockedUser _user;
};

}  // namespace Engine
