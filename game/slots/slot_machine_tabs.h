// While the player waits for his round, the slot machine has a page in the room's panel, in place of the ball board.
#pragma once

#include <vector>

#include "framework/core/base_engine_behaviour.h"
#include "framework/engine.h"
#include "stage/widgets/toggle.h"

namespace Engine {

class SlotMachineTabs final : public BaseEngineBehaviour {
public:
    void OnWake() override;

    // In front, unless the player has chosen another page in this room himself.
    void Open();
    void Close();

private:
    stage::Ref<stage::Toggle> _machine, _balls;
    std::vector<stage::Ref<stage::Toggle>> _others;
    stage::Subscriptions _choices;

    STAGE_DESCRIBE(SlotMachineTabs, (BaseEngineBehaviour), _machine, _balls, _others)
};

}  // namespace Engine
