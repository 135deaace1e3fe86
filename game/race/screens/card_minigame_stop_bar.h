// The progress bar of the lantern cup, from one stop to the next, with the prize at its end.
#pragma once

#include <functional>
#include <memory>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "game/inventory/rows/package_view.h"
#include "game/race/card_minigame_model.h"
#include "stage/motion/ease.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"

namespace stage {
class TweenSequence;
}

namespace Engine {

class PendingReward;
struct CardMinigameClaim;

class CardMinigameStopBar final : public BaseView<> {
public:
    void Show(const CardMinigameModel& race);
    // Fills the bar stop by stop, and collects the rewards that are still in the claim. Updates the progress of `race`
    // on the way.
    void Fill(ControllerBase& owner, const std::shared_ptr<CardMinigameModel>& race,
        const std::shared_ptr<CardMinigameClaim>& claim, std::function<void()> onComplete);

private:
    void ShowProgress(const CardMinigameModel& race);
    void ShowReward(const CardMinigameModel& race);
    void Collect(stage::TweenSequence& way, ControllerBase& owner, const std::shared_ptr<PendingReward>& reward);

    stage::Ref<stage::Image> _progressBar;
    stage::Ref<stage::Text> _progressText;
    std::string _progressDelimiter = "/";
    stage::Ref<PackageView> _package;
    stage::Ref<stage::RectTransform> _prize;
    // Seconds that the bar takes from one stop to the next, and seconds that it waits while a prize flies to its
    // counter.
    float ProgressDuration = 2, NextRewardDelay = 1;
    stage::Ease ProgressEase = stage::Ease::Linear;

    const CardMinigameStopModel* _currentMilestone = nullptr;

    STAGE_DESCRIBE(CardMinigameStopBar, (BaseView<>), _progressBar, _progressText, _progressDelimiter, _package, _prize,
        ProgressDuration, NextRewardDelay, ProgressEase)
};

}  // namespace Engine
