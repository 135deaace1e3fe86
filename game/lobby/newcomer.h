#pragma once

#include "framework/core/feature_resolver.h"
#include "game/guide/tooltip_feature.h"
#include "game/guide/tutorial_feature.h"
#include "game/player/user_level_feature.h"

namespace Engine {

// Has played a little, and may be shown around.
inline bool IsNewcomer(const FeatureResolver& features) {
    constexpr int LevelOfRegulars = 10;
    return features.Require<UserLevelFeature>()->Userlevel() < LevelOfRegulars &&
           !features.Require<TutorialFeature>()->IsTutorialUILock();
}

// One of the guides round the lobby: each comes by itself, and nowhere else.
inline void ShowAround(const FeatureResolver& features, TooltipQueueData guide) {
    guide.DisplayOnPopup = false;
    guide.StateRestriction = true;
    features.Require<TooltipFeature>()->ShowTooltip(std::move(guide), IsNewcomer(features));
}

}  // namespace Engine
