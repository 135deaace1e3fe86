// The way to the next stop and its prize: what the cup shows in place of a road.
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
    // Stop by stop, and collects what the claim has left of its rewards. The race that the owner shows goes along.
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
    // Seconds from one stop to the next, and while a prize flies.
    float ProgressDuration = 2, NextRewardDelay = 1;
    stage::Ease ProgressEase = stage::Ease::Linear;

    const CardMinigameStopModel* _currentMilestone = nullptr;

    STAGE_DESCRIBE(CardMinigameStopBar, (BaseView<>), _progressBar, _progressText, _progressDelimiter, _package, _prize,
        ProgressDuration, NextRewardDelay, ProgressEase)
};

}  // namespace Engine
