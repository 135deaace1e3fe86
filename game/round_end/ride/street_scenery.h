#pragma once

#include <functional>
#include <string>
#include <vector>

#include "framework/core/base_engine_behaviour.h"
#include "framework/engine.h"
#include "framework/ui/layout/painted_scenery.h"

namespace Engine {

// The street after a round, in the continent where it was played: its sky, its houses, its lamps.
class StreetScenery final : public BaseEngineBehaviour {
public:
    void OnEnable() override { Paint(); }
    // All of it can be seen, or never will be.
    void WhenPainted(std::function<void()> onPainted);

private:
    using Pictures = std::vector<stage::Ref<stage::Image>>;

    void Paint();
    void PaintEach(const Pictures& pictures, const std::string& name);
    void OnPartPainted();

    // By number.
    std::vector<std::string> _continents;
    stage::Ref<PaintedScenery> _sky;
    Pictures _houses, _lamps;

    bool _hasBegun = false;
    int _partsLeft = 0;
    std::vector<std::function<void()>> _waiting;

    STAGE_DESCRIBE(StreetScenery, (BaseEngineBehaviour), _continents, _sky, _houses, _lamps)
};

}  // namespace Engine
