/*
 * Creates the vibrator object when the service starts and releases it before the base class
 * disposes its own.
 */
#include "framework/platform/vibrate_service.h"

#include "stage/core/stage.h"

namespace Foundation {

void VibrateService::Initialize() { _vibration = std::make_unique<stage::Vibrator>(stage::Stage::Current()); }

void VibrateService::DisposeOwned() {
    _vibration.reset();
    BaseService::DisposeOwned();
}

}  // namespace Foundation
