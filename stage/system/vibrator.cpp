/*
 * Opens the first haptic device on creation and closes it on destruction, except in a headless
 * stage or with driven clocks, where SDL isn't touched.
 */
#include "stage/system/vibrator.h"

#include <SDL.h>

#include "stage/core/stage.h"

namespace stage {

Vibrator::Vibrator(Stage& stage) {
    if (stage.Options().headless || stage.Options().drivenClocks) return;
    _isReady = SDL_InitSubSystem(SDL_INIT_HAPTIC) == 0;
    if (_isReady && SDL_NumHaptics() > 0) _device = SDL_HapticOpen(0);
}

Vibrator::~Vibrator() {
    if (_device) SDL_HapticClose(_device);
    if (_isReady) SDL_QuitSubSystem(SDL_INIT_HAPTIC);
}

}  // namespace stage
