// Gives GarageFeature the popups of the garage.
#pragma once

#include "framework/core/base_feature.h"
#include "framework/engine.h"

namespace Engine {

class GarageScreens final : public BaseFeature {
    void Initialize() override;
};

}  // namespace Engine
