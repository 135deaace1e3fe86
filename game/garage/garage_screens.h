// Gives GarageFeature functions that create the garage's popups, because game/cars/ can't include game/garage/. Also
// shows new players their first car.
#pragma once

#include "framework/core/base_feature.h"
#include "framework/engine.h"

namespace Engine {

class GarageScreens final : public BaseFeature {
    void Initialize() override;
};

}  // namespace Engine
