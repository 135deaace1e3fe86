// The device's vibrator: this game's own while it is held. Where there is none, nothing is held.
#pragma once

struct _SDL_Haptic;

namespace stage {

class Stage;

class Vibrator {
public:
    explicit Vibrator(Stage& stage);
    ~Vibrator();
    Vibrator(const Vibrator&) = delete;
    Vibrator& operator=(const Vibrator&) = delete;

private:
    bool _isReady = false;
    _SDL_Haptic* _device = nullptr;
};

}  // namespace stage
