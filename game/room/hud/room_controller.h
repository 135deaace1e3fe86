// The room's screen: everything around the cards that stays from one round to the next.
#pragma once

#include <memory>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/round/room_data.h"

namespace Foundation {
class BaseToasterView;
}

namespace Engine {

class BallBoardController;
class BoardController;
class DashboardController;
class RoomChatController;
class RoomView;
class RoomWheelController;

class RoomController final : public BaseViewController<RoomView> {
public:
    void ShowCollectionPopup();
    void GotoWheelOfFortune(bool highWheel);

private:
    void OnInitialize(ResultCallback operationComplete) override;
    void OnViewLoaded() override;
    void CreateWidgets();

    void OnStateInitialized(RoomSubState state);
    // Divides the screen between the cards and the panel with the ball board, the chat and the leaderboard.
    void DivideSpace(BoardController& board);
    // If some cards are out of view, adds a view that shows them in miniature.
    void AddCardSwitch();
    void OnInterMissionTimerChanged(const RoomData& room);
    void ShowCountdown(BaseToasterView& note) const;
    void ChangeTheme();

    std::shared_ptr<DashboardController> _dashboardController;
    std::shared_ptr<RoomWheelController> _roomWheelController;
    std::shared_ptr<BallBoardController> _ballBoardController;
    std::shared_ptr<RoomChatController> _roomChatController;
    stage::Ref<BaseToasterView> _intermissionTimerToasterView;
    // Whether the note with the countdown has been requested. It may have to wait for other notes.
    bool _isCountdownRequested = false;
    bool _hasCardSwitch = false;
};

}  // namespace Engine
