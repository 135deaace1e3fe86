#pragma once

#include "framework/core/base_engine_behaviour.h"
#include "framework/engine.h"
#include "framework/ui/lists/short_list.h"

namespace Engine {

class SlotMachineData;
class SpritesConfig;

// Three of a kind, and what they bring.
class PayoutList final : public BaseEngineBehaviour {
public:
    // At the bet that is chosen.
    void Show(const SlotMachineData& machine, const SpritesConfig& sprites);

private:
    stage::Ref<ShortList> _list;
    STAGE_DESCRIBE(PayoutList, (BaseEngineBehaviour), _list)
};

}  // namespace Engine
