// What the player hears: every source that plays, mixed. Without a sound device nothing sounds, and all else goes on.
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

    // One clip that sounds. Its owner changes it through Change, since the device mixes on a thread of its own.
    struct Sound {
        // Waits in silence until it has them.
        std::shared_ptr<const std::vector<std::int16_t>> samples;
        // Has those that follow, if any do.
        std::shared_ptr<Music> music;
        double position = 0;
        float volume = 1;
        float pitch = 1;
        bool loop = false;
        bool isStopped = false;
    };

    // Also while it opens: sounds wait for it.
    bool HasDevice() const { return _opening.valid() || _device != 0; }
    void Add(std::shared_ptr<Sound> sound);
    template <class F>
    void Change(F&& change) {
        std::lock_guard lock(_mutex);
        change();
    }

    // Adds what sounds now to `output`. The device calls it; so may a test.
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
