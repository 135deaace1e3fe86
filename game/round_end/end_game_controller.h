// Takes the player to the next screen after a round's car ride, popups and letters. Reports how long the ride took.
#pragma once

#include "framework/engine.h"
#include "framework/ui/controller.h"

namespace Engine {

class EndGameController final : public BaseController<> {
    void OnInitialize(ResultCallback operationComplete) override;

    // Opens letters that arrived during the ride.
    void ShowBulletins();
    // Opens the screen where the player buys bingo cards. Opens the lobby instead if the player has left the room or
    // finished the tutorial. After a round in a saga, opens the saga's road instead if they have left the room or
    // finished the stop.
    void LeaveEndGameSummary();
    void LeaveTutorial();

    stage::Subscription _lastPopupClosed, _roomLeft;
};

class GameSummaryAnalyticsController final : public BaseController<> {
    void OnInitialize(ResultCallback operationComplete) override;
    void EmitAnalytics(double milliseconds) const;
};

}  // namespace Engine
