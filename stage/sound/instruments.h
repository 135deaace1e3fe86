// What a bell, a string or a piece of wood sounds like when it is struck, and the room around it.
#pragma once

#include <array>
#include <vector>

#include "stage/core/describe.h"

namespace stage {

enum class Waveform { Sine, Triangle, Square, Noise, Bell, Pluck, Wood };
BOOST_DESCRIBE_ENUM(Waveform, Sine, Triangle, Square, Noise, Bell, Pluck, Wood)

struct Strike {
    // Hertz.
    float pitch = 0;
    float volume = 1;
    // Seconds until a hand damps it, and how long that takes.
    float held = 0, release = 0;
};

// False for what does not ring by itself, such as a sine. `at` tells where it begins in the samples, and all of it has
// to fit in.
bool AddStruck(Waveform wave, const Strike& strike, std::size_t at, std::vector<float>& samples);

// The room around them, which answers for about half a second.
class Hall {
public:
    // What comes back from its walls while this sounds.
    float Answer(float sound);

private:
    // A way that sound takes between the walls. Each time it comes back duller and quieter.
    struct Way {
        explicit Way(std::size_t length) : air(length) {}
        std::vector<float> air;
        std::size_t place = 0;
        float heard = 0;
    };
    std::array<Way, 4> _ways{Way(743), Way(953), Way(1151), Way(1399)};
};

// As it is up to 0.6, and ever closer to 0.98 above: a loudspeaker breaks at 1.
float SoftLimit(float sample);

}  // namespace stage
