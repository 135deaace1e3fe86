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
    // Takes the player back to the purchase of cards or, if they have left the room, to the lobby. After a round in a
    // saga, takes them to the saga if they have left its room or completed the jigsaw of the current stop.
    void LeaveEndGameSummary();
    void LeaveTutorial();

    stage::Subscription _lastPopupClosed, _roomLeft;
};

class GameSummaryAnalyticsController final : public BaseController<> {
    void OnInitialize(ResultCallback operationComplete) override;
    void EmitAnalytics(double milliseconds) const;
};

}  // namespace Engine
