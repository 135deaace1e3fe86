// Badges that rise with what a player does. Those that rose wait until he looks at them.
#pragma once

#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/questions.h"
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

    // Nobody stays out of the lobby for want of it.
    void FetchBadges(ResultCallback onComplete);

    // Empty until they have been fetched.
    const std::vector<pellavo::SharedBadge>& GetBadges() const { return _badges; }
    // As they were before they rose, each once.
    const std::vector<pellavo::SharedBadge>& PendingBadgeAnimations() const { return _pendingAnimations; }
    void ClearPendingAnimations() { _pendingAnimations.clear(); }

    // Nothing for one that the catalogue does not know.
    const GameContentBadge* TryGetBadge(const std::string& badgeId) const;

private:
    void Initialize() override;
    void OnBadgesProgress(const pellavo::BadgeProgress& push);
    void Announce(const pellavo::SharedBadge& badge) const;

    std::vector<pellavo::SharedBadge> _badges, _pendingAnimations;
    Questions _questions;
};

}  // namespace Engine
