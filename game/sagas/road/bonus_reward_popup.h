// A popup that shows the last stop of a track in front of everything else. The game itself never opens it, only the
// showroom does.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/sagas/road/episode_station.h"
#include "stage/motion/animator.h"

namespace Engine {

class BonusRewardAnimationFlyPopup final : public BasePopupView<> {
public:
    // Moves the view of the stop to the middle of the popup.
    void SetEpisodeViewImage(EpisodeView& episode);
    const stage::Ref<stage::Animator>& Animator() const { return _animator; }

private:
    stage::Ref<stage::RectTransform> _episodeViewContainer;
    stage::Ref<stage::Animator> _animator;
    stage::Ref<EpisodeView> _episodeView;

    STAGE_DESCRIBE(BonusRewardAnimationFlyPopup, (BasePopupView<>), _episodeViewContainer, _animator)
};

class BonusRewardAnimationFlyPopupController final : public BasePopupController<BonusRewardAnimationFlyPopup> {
    std::string DefaultAssetName() const override { return "BonusRewardAnimationFlyPopup"; }
    void OnViewLoaded() override { View()->Animator()->SetTrigger("Arrive"); }
};

}  // namespace Engine
