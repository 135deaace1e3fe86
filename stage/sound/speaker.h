// Mixes all sounds that are playing. Without a sound device, the game is silent, but otherwise works as usual.
#pragma once

#include <cstdint>
#include <future>
#include <memory>
#include <mutex>
#include <vector>

#include "stage/core/event.h"

namespace stage {

class Music;
class Stage;

class Speaker {
public:
    explicit Speaker(Stage& stage);
    ~Speaker();

    // A clip that is playing. Change it only through Change, because the sound device mixes on a thread of its own.
    struct Sound {
        // Null until the samples are ready. The sound is silent until then.
        std::shared_ptr<const std::vector<std::int16_t>> samples;
        // Provides the next samples of a long clip. Null for a short one.
        std::shared_ptr<Music> music;
        double position = 0;
        float volume = 1;
        float pitch = 1;
        bool loop = false;
        bool isStopped = false;
    };

    // Whether there is a sound device. Also true while the device is being opened, because sounds wait for that.
    bool HasDevice() const { return _opening.valid() || _device != 0; }
    void Add(std::shared_ptr<Sound> sound);
    template <class F>
    void Change(F&& change) {
        std::lock_guard lock(_mutex);
        change();
    }

    // Adds all sounds that are playing to `output`. Called by the sound device, and by tests.
    void Mix(float* output, std::size_t count);

private:
    unsigned OpenDevice();
    static bool GoesOn(Sound& sound);

    std::future<unsigned> _opening;
    unsigned _device = 0;
    Subscription _opened, _pausing;
    std::mutex _mutex;
    std::vector<std::shared_ptr<Sound>> _sounds;
};

}  // namespace stage
