// Shows how many luggage labels the player has: as a medal in a saga's rooms, and on the saga's road as a bar, which
// also shows the next prize. Luggage labels are the tokens of a saga.
#pragma once

#include <cstdint>
#include <deque>
#include <string>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/inventory/rows/package_view.h"
#include "game/sagas/saga_square_mini_game_feature.h"
#include "stage/assets/wired_event.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"

namespace Engine {

// A progress bar, with a text such as "5/8".
class LabelCountView final : public BaseView<> {
public:
    void SetProgress(float current, std::int64_t total);

private:
    stage::Ref<stage::Image> _progressBar;
    stage::Ref<stage::Text> _progressText;
    std::string _progressDelimiter = "/";

    STAGE_DESCRIBE(LabelCountView, (BaseView<>), _progressBar, _progressText, _progressDelimiter)
};

class SagaMiniGameProgressView final : public SubView<> {
public:
    stage::Ref<LabelCountView> _count;
    stage::Ref<stage::Image> _tokenProgress;
    // The next prize. Null in a medal, which is too small for it.
    stage::Ref<PackageView> _package;
    stage::Ref<ExtendedButton> _button;

    // Seconds. `_duration`: to fill the bar up to the new number of labels. `_prevDuration`: to fill it completely if
    // the player has reached a tier. `_switchRewardDelay`: the pause before the bar then shows the next tier.
    float _duration = 0.5f, _prevDuration = 0.5f, _switchRewardDelay = 0.5f;
    stage::WiredEvent<> _onUpdateProgress, _onSwitchReward;

    stage::Ref<stage::RectTransform> FlyTarget() const { return _tokenProgress->GetRect(); }

    STAGE_DESCRIBE(SagaMiniGameProgressView, (SubView<>), _count, _tokenProgress, _package, _button, _duration,
        _prevDuration, _switchRewardDelay, _onUpdateProgress, _onSwitchReward)
};

class SagaMinigameProgressController final : public BaseViewController<SagaMiniGameProgressView> {
    void OnViewLoaded() override;
    // Finds the labels of the current room or, on the road, of the current track. Hides this view if there are none.
    void FindMiniGame();
    void ShowReward(const GameContentPackage* reward);
    void SetProgress();
    // Called when a label has landed.
    void AnimateProgress();
    void StartNextAnimation();
    void OpenPopup();

    const SagaSquareMiniGameData* _squareMiniGame = nullptr;
    SagaMinigameProgress _prevProgress;
    // Changes that the bar hasn't shown yet. It shows them one after the other.
    std::deque<SagaMinigameProgress> _waiting;
    bool _isAnimating = false;
    stage::Subscription _target;
};

}  // namespace Engine
