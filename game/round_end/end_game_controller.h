// Leads the player on when everything after a round has been seen, and measures how long that took.
#pragma once

#include "framework/engine.h"
#include "framework/ui/controller.h"

namespace Engine {

class EndGameController final : public BaseController<> {
    void OnInitialize(ResultCallback operationComplete) override;

    // Mail that waited for this moment.
    void ShowBulletins();
    // To the next cards, or to the lobby when the room has been left.
    void LeaveEndGameSummary();
    void LeaveTutorial();

    stage::Subscription _lastPopupClosed, _roomLeft;
};

class GameSummaryAnalyticsController final : public BaseController<> {
    void OnInitialize(ResultCallback operationComplete) override;
    void EmitAnalytics(double milliseconds) const;
};

}  // namespace Engine
