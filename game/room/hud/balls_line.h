// The strip of called balls: the newest large in front, the ones before it in a row behind.
#pragma once

#include <deque>
#include <memory>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/round/power_ups_feature.h"

namespace stage {
class Template;
}

namespace Engine {

class BallsLineView;
class LeaveRoomConfirmationPopupController;

class BallsLineController final : public BaseViewController<BallsLineView> {
public:
    // Something that lasts for the whole round is active.
    void SetActiveSign(PowerUpType type);

    // Effects of what was bought before the round: they come along the line, and the oldest one flies off. Seconds.
    void AddEffect(std::shared_ptr<const stage::Template> effect, float delay);
    void RemoveEffect(float delay, float duration, std::function<void()> onComplete = {});

private:
    void OnInitialize(ResultCallback operationComplete) override;
    void OnViewLoaded() override;

    void MakeBalls(const stage::Template& ball);
    void AddBalls(bool playAnimation);
    bool ShowExitButton() const;
    void OnBackButtonClicked();
    void After(float delay, std::function<void()> action);

    std::deque<stage::Ref<stage::Object>> _effects;
    // Open, while the player thinks it over.
    std::shared_ptr<LeaveRoomConfirmationPopupController> _leaveRoomController;
};

}  // namespace Engine
