// Takes the player to the next screen when everything that follows a round has been shown, and reports how long the
// ride took.
#pragma once

#include "framework/engine.h"
#include "framework/ui/controller.h"

namespace Engine {

class EndGameController final : public BaseController<> {
    void OnInitialize(ResultCallback operationComplete) override;

    // Opens letters that have waited for the end of the round.
    void ShowBulletins();
    // Takes the player back to the purchase of cards. If they have left the room, or have finished a saga's stop, takes
    // them to the lobby or to the saga.
    void LeaveEndGameSummary();
    void LeaveTutorial();

    stage::Subscription _lastPopupClosed, _roomLeft;
};

class GameSummaryAnalyticsController final : public BaseController<> {
    void OnInitialize(ResultCallback operationComplete) override;
    void EmitAnalytics(double milliseconds) const;
};

}  // namespace Engine
