// Reports when the booster for alerts has expired. From level 10 on, players need it.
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
