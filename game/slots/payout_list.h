#pragma once

#include "framework/core/base_engine_behaviour.h"
#include "framework/engine.h"
#include "framework/ui/lists/short_list.h"

namespace Engine {

class SlotMachineData;
class SpritesConfig;

// A list of winning combinations and their prizes.
class PayoutList final : public BaseEngineBehaviour {
public:
    // Shows the prizes for the current bet.
    void Show(const SlotMachineData& machine, const SpritesConfig& sprites);

private:
    stage::Ref<ShortList> _list;
    STAGE_DESCRIBE(PayoutList, (BaseEngineBehaviour), _list)
};

}  // namespace Engine
