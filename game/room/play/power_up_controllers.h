#pragma once

#include "framework/ui/view.h"
#include "game/room/empty_controller.h"
#include "game/round/power_ups_feature.h"

namespace Engine {

// The round's power-up button.
class PowerUpBaseView final : public BaseView<> {
public:
    // Something that lasts for the whole round, such as a double payout, is active now.
    void SetActiveSign(PowerUpType) {}
    BOOST_DESCRIBE_CLASS(PowerUpBaseView, (BaseView<>), (), (), ())
};

class PowerUpStandardController final : public EmptyController {
public:
    stage::Ref<PowerUpBaseView> View() const { return {}; }
};

// Takes the button's place in rooms without power-ups.
class PowerUpNoController final : public EmptyController {};

}  // namespace Engine
