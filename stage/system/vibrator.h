// The device's vibrator, which is reserved for the game while this object exists. Does nothing if there is none.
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
