/*
 * Moves an existing stop's view into the popup instead of making a copy.
 */
#include "game/sagas/road/bonus_reward_popup.h"

namespace Engine {

REGISTER_SCREEN(BonusRewardAnimationFlyPopup, BonusRewardAnimationFlyPopupController);

void BonusRewardAnimationFlyPopup::SetEpisodeViewImage(EpisodeView& episode) {
    _episodeView = &episode;
    episode.GetObject().SetParent(&_episodeViewContainer->GetObject(), stage::Reparent::KeepLocal);
    // KeepLocal carries the old offset over, so set it to zero.
    episode.GetRect()->SetAnchoredPosition({});
}

}  // namespace Engine
