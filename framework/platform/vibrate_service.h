// Keeps the device's vibrator reserved while the client is running. No screen uses it.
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
