// Describes how items fly from the place where they were won to their counter. Settings that are left out are taken
// from the flight's template.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "framework/engine.h"
#include "stage/motion/ease.h"
#include "stage/scene/transform.h"
#include "stage/screen/texture.h"

namespace Foundation {
class ControllerBase;
}

namespace Engine {

struct EffectContext {
    // The number of icons. If it is negative, it depends on the amount. No more than 10 icons fly, but the counter
    // sparkles this many times.
    std::int64_t ParticleAmount = -1;
    // By how much the counter goes up.
    std::int64_t CurrencyAmount = -1;
    bool DisplayFadeOutAnim = false;
    stage::Ref<stage::Transform> Origin;
    // The place to fly to, if it is not the counter of this kind.
    stage::Ref<stage::Transform> Destination;
    // How many seconds each icon flies, and how many seconds it takes until all icons have started.
    float EffectDuration = 0;
    float SpawnDuration = 0;
    // How far the icons swing to the side: each uses a random factor between x and y.
    stage::Vector2 ParticleOffset;
    stage::Curve DispersionCurve;
    std::shared_ptr<const stage::Sprite> CustomSprite;
    // The controller that started the flight, named in the log if OnComplete throws.
    std::shared_ptr<ControllerBase> Controller;
    // Called once, even if the flight fails.
    std::function<void()> OnComplete;
};

}  // namespace Engine
