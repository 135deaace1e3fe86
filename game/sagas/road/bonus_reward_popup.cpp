#include "game/sagas/road/bonus_reward_popup.h"

namespace Engine {

STAGE_REGISTER(BonusRewardAnimationFlyPopup);

void BonusRewardAnimationFlyPopup::SetEpisodeViewImage(EpisodeView& episode) {
    _episodeView = &episode;
    episode.GetObject().SetParent(&_episodeViewContainer->GetObject(), stage::Reparent::KeepLocal);
}

}  // namespace Engine
