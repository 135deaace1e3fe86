// The sounds of bells, strings and wood, and the reverb of the room around them.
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
    // Seconds until the note is damped, and how long that takes.
    float held = 0, release = 0;
};

// Adds a struck or plucked note to `samples`, beginning at `at`. There must be room for the whole note. Returns false
// for other waveforms, such as a sine.
bool AddStruck(Waveform wave, const Strike& strike, std::size_t at, std::vector<float>& samples);

// The reverb of a room. It lasts for about half a second.
class Reverb {
public:
    // Returns what the walls send back after this sample.
    float Process(float sound);

private:
    // One of the paths on which sound travels between the walls. After each round, it is duller and quieter.
    struct Way {
        explicit Way(std::size_t length) : air(length) {}
        std::vector<float> air;
        std::size_t place = 0;
        float heard = 0;
    };
    std::array<Way, 4> _ways{Way(743), Way(953), Way(1151), Way(1399)};
};

// Keeps samples up to 0.6 as they are, and makes louder ones quieter, so that none exceeds 0.98. Above 1, the sound
// would be distorted.
float SoftLimit(float sample);

}  // namespace stage
