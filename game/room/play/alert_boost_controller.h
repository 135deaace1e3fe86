// Reports when the player's booster for daub alerts has expired. The alerts make squares blink if the player has missed
// them. From level 10 on, players need the booster to get alerts.
#pragma once

#include "framework/engine.h"
#include "framework/ui/controller.h"

namespace Engine {

class AlertBoostController final : public BaseController<> {
public:
    stage::Event<> OnAlertBoosterExpired;

private:
    void OnInitialize(ResultCallback operationComplete) override;
    void FollowBooster();

    stage::Subscription _boosterChanged;
};

}  // namespace Engine
