// Brings the player back to where the server interrupted him. So far it never does.
#pragma once

#include <optional>

#include "framework/core/base_feature.h"
#include "framework/engine.h"
#include "game/shell/state_ids.h"

namespace Engine {

class ReloadFeature final : public BaseFeature {
public:
    // Each tells once where he was: in which room, or on which saga.
    std::optional<int> TryRecoverReloadRoomState() { return {}; }
    std::optional<std::string> TryRecoverReloadSagaState() { return {}; }

    // He would rather stay where he is.
    bool IsForbiddenReloadState(StateId) const { return false; }
};

}  // namespace Engine
