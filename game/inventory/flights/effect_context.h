// How something flies from where it was won to where it is counted. What is left unset is up to the kind's own effect.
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
    // How many fly, 10 at the most, and how much they are worth.
    std::int64_t ParticleAmount = -1;
    std::int64_t CurrencyAmount = -1;
    bool DisplayFadeOutAnim = false;
    stage::Ref<stage::Transform> Origin;
    // In place of the kind's counter.
    stage::Ref<stage::Transform> Destination;
    // Seconds that each of them flies, and seconds from the first start to the last.
    float EffectDuration = 0;
    float SpawnDuration = 0;
    // How far they stray from the straight way: the least and the most.
    stage::Vector2 ParticleOffset;
    stage::Curve DispersionCurve;
    std::shared_ptr<const stage::Sprite> CustomSprite;
    // For the log: on whose behalf.
    std::shared_ptr<ControllerBase> Controller;
    // Once, whatever becomes of the flight.
    std::function<void()> OnComplete;
};

}  // namespace Engine
