// What a bell, a string or a piece of wood sounds like when it is struck, and the room around it.
#pragma once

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

// False for what does not ring by itself, such as a sine. `at` tells where it begins in the samples; what does not fit
// in goes on at their beginning.
bool AddStruck(Waveform wave, const Strike& strike, std::size_t at, std::vector<float>& samples);

// The hall answers, for about half a second. A loop is heard in a hall that has heard it before.
void AddHall(float amount, bool isLoop, std::vector<float>& samples);

// As it is up to 0.6, and ever closer to 0.98 above: a loudspeaker breaks at 1.
float SoftLimit(float sample);

}  // namespace stage
