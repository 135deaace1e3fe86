// All 75 numbers, with the called ones marked. The board stays as long as the room's screen, and also follows rounds
// that the player only watches.
#pragma once

#include "framework/engine.h"
#include "framework/ui/view_controller.h"

namespace Engine {

class BallBoardView;

class BallBoardController final : public BaseViewController<BallBoardView> {
public:
    void SetBallItemsRoomTheme();

private:
    void OnViewLoaded() override;
    void OnBallAppeared();
    void PlayNumberVoice(int number);
    void SetLuckyNumbers();
    void MarkAppearedBalls();

    TimerPtr _voice;
};

}  // namespace Engine
