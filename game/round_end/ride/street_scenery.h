#pragma once

#include <functional>
#include <string>
#include <vector>

#include "framework/core/base_engine_behaviour.h"
#include "framework/engine.h"
#include "framework/ui/layout/background_image.h"

namespace Engine {

// The sky, the houses and the lamps of the street where the player's car drives after a round. They belong to the
// continent where the round was played.
class StreetScenery final : public BaseEngineBehaviour {
public:
    void OnEnable() override { LoadImages(); }
    // Calls back once all images are visible, or have failed to load.
    void WhenLoaded(std::function<void()> onLoaded);

private:
    using Pictures = std::vector<stage::Ref<stage::Image>>;

    void LoadImages();
    void LoadEach(const Pictures& pictures, const std::string& name);
    void OnPartLoaded();

    // The continents' names, which are part of the names of their images. The first one is for the continent with the
    // id 1.
    std::vector<std::string> _continents;
    stage::Ref<BackgroundImage> _sky;
    Pictures _houses, _lamps;

    bool _hasBegun = false;
    int _partsLeft = 0;
    std::vector<std::function<void()>> _waiting;

    STAGE_DESCRIBE(StreetScenery, (BaseEngineBehaviour), _continents, _sky, _houses, _lamps)
};

}  // namespace Engine
