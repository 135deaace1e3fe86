// Reports when the player's booster for daub alerts has expired. Daub alerts make squares blink that the player has
// missed. From level 10 on, players need the booster for them.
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
