// The player's badges, which rise to higher tiers as the player plays. The game remembers which have risen until the
// player looks at them.
#pragma once

#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/request_tracker.h"
#include "framework/core/result.h"
#include "framework/engine.h"
#include "protocol/sharedBadge.pb.h"
#include "stage/core/event.h"

namespace pellavo {
class BadgeProgress;
}

namespace Engine {

struct GameContentBadge;

class BadgeFeature final : public BaseFeature {
public:
    stage::Event<> OnPendingBadgeAnimationAdded;

    // Fetches the badges. The player can enter the lobby even if this fails.
    void FetchBadges(ResultCallback onComplete);

    // Empty until they have been fetched.
    const std::vector<pellavo::SharedBadge>& GetBadges() const { return _badges; }
    // The badges that have reached a new tier since the player last looked at them, each with its former tier.
    const std::vector<pellavo::SharedBadge>& PendingBadgeAnimations() const { return _pendingAnimations; }
    void ClearPendingAnimations() { _pendingAnimations.clear(); }

    // Returns null if the catalogue doesn't contain the badge.
    const GameContentBadge* TryGetBadge(const std::string& badgeId) const;

private:
    void Initialize() override;
    void OnBadgesProgress(const pellavo::BadgeProgress& push);
    void Announce(const pellavo::SharedBadge& badge) const;

    std::vector<pellavo::SharedBadge> _badges, _pendingAnimations;
    RequestTracker _requestTracker;
};

}  // namespace Engine
