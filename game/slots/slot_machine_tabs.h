// The slot machine's page in the room's panel. It replaces the ball board while the player waits for the round.
#pragma once

#include <vector>

#include "framework/core/base_engine_behaviour.h"
#include "framework/engine.h"
#include "stage/widgets/toggle.h"

namespace Engine {

class SlotMachineTabs final : public BaseEngineBehaviour {
public:
    void OnWake() override;

    // Shows the page's tab. Opens the page, unless the panel shows another one that the player has chosen.
    void Open();
    void Close();

private:
    stage::Ref<stage::Toggle> _machine, _balls;
    std::vector<stage::Ref<stage::Toggle>> _others;
    stage::Subscriptions _choices;

    STAGE_DESCRIBE(SlotMachineTabs, (BaseEngineBehaviour), _machine, _balls, _others)
};

}  // namespace Engine
