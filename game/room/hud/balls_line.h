// The strip of called balls: the newest one is large and in front, the others are in a row behind it.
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
    // Shows that an effect for the whole round, such as a double payout, is active.
    void SetActiveSign(PowerUpType type);

    // AddEffect shows the effect of an extra that was bought before the round or came with the cards, and moves the
    // other effects along the line. RemoveEffect makes the oldest effect fly off. Times are in seconds.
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
    // The popup that asks the player whether to leave, while it is open.
    std::shared_ptr<LeaveRoomConfirmationPopupController> _leaveRoomController;
};

}  // namespace Engine
