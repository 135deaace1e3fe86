#pragma once

#include "framework/core/feature_resolver.h"
#include "game/guide/tooltip_feature.h"
#include "game/guide/tutorial_feature.h"
#include "game/player/user_level_feature.h"

namespace Engine {

// Whether to show the player the guides that introduce the lobby: they have a low level, but have finished the part of
// the tutorial in which most buttons are disabled.
inline bool IsNewcomer(const FeatureResolver& features) {
    constexpr int LevelOfRegulars = 10;
    return features.Require<UserLevelFeature>()->Userlevel() < LevelOfRegulars &&
           !features.Require<TutorialFeature>()->IsTutorialUILock();
}

// Shows one of the guides that introduce the lobby. It only appears in the lobby itself, not on popups.
inline void ShowAround(const FeatureResolver& features, TooltipQueueData guide) {
    guide.DisplayOnPopup = false;
    guide.StateRestriction = true;
    features.Require<TooltipFeature>()->ShowTooltip(std::move(guide), IsNewcomer(features));
}

}  // namespace Engine
