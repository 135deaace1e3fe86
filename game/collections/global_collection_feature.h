// The album of the whole world. So far it only leaves the way to the player's chests open.
#pragma once

#include <cstdint>
#include <optional>

#include "framework/core/base_feature.h"
#include "framework/engine.h"
#include "stage/core/event.h"

namespace Engine {

class GlobalCollectionFeature final : public BaseFeature {
public:
    stage::Event<> OnTimedClaimUpdated;

    bool IsLocked() const { return false; }
    // When the next mystery chest is due, in milliseconds since 1970. Nothing when there is none to come.
    std::optional<std::int64_t> TimedClaimCooldown() const { return {}; }
};

}  // namespace Engine
