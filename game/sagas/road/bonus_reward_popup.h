// A stop that is shown by itself, in front of everything, while its reward flies. No road does so yet.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_view.h"
#include "game/sagas/road/episode_station.h"
#include "stage/motion/animator.h"

namespace Engine {

class BonusRewardAnimationFlyPopup final : public BasePopupView<> {
public:
    // It stands in the popup's middle from then on.
    void SetEpisodeViewImage(EpisodeView& episode);
    const stage::Ref<stage::Animator>& Animator() const { return _animator; }

private:
    stage::Ref<stage::RectTransform> _episodeViewContainer;
    stage::Ref<stage::Animator> _animator;
    stage::Ref<EpisodeView> _episodeView;

    STAGE_DESCRIBE(BonusRewardAnimationFlyPopup, (BasePopupView<>), _episodeViewContainer, _animator)
};

}  // namespace Engine
