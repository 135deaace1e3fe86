// Gives GarageFeature the popups of the garage, which its own folder can't include. Shows new players their first car.
#pragma once

#include "framework/core/base_feature.h"
#include "framework/engine.h"

namespace Engine {

class GarageScreens final : public BaseFeature {
    void Initialize() override;
};

}  // namespace Engine
