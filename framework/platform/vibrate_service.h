// Reserves the device's vibrator while the client is running. Nothing uses it: the game never vibrates.
#pragma once

#include <memory>

#include "framework/core/base_service.h"
#include "stage/system/vibrator.h"

namespace Foundation {

class VibrateService final : public BaseService<> {
    void Initialize() override;
    void DisposeOwned() override;

    std::unique_ptr<stage::Vibrator> _vibration;
};

}  // namespace Foundation
