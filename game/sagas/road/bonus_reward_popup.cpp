#include "game/sagas/road/bonus_reward_popup.h"

#include "framework/ui/lists/copies.h"

namespace Engine {

REGISTER_SCREEN(BonusRewardAnimationFlyPopup, BonusRewardAnimationFlyPopupController);

void BonusRewardAnimationFlyPopup::SetEpisodeViewImage(EpisodeView& episode) {
    _episodeView = &episode;
    episode.GetObject().SetParent(&_episodeViewContainer->GetObject(), stage::Reparent::KeepLocal);
    episode.GetRect()->SetAnchoredPosition({});
}

void BonusRewardAnimationFlyPopupController::OnViewLoaded() {
    // He may have left the road.
    if (_last) View()->SetEpisodeViewImage(*ShowCopy(*_last));
    View()->Animator()->SetTrigger("Arrive");
}

}  // namespace Engine
