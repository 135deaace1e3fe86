#include "stage/sound/instruments.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <span>

#include "stage/sound/audio_clip.h"

namespace stage {

namespace {

// One of the tones that make up the sound of an instrument. `height` is its pitch, as a multiple of the note's pitch.
// `life` is how many seconds it lasts for a C5. Lower notes ring for longer.
struct Partial {
    float height, level, life;
};

// Two tones of nearly the same pitch make the bell shimmer.
constexpr Partial Bell[] = {{1, 0.62f, 2.6f}, {1.0025f, 0.3f, 2.2f}, {2.003f, 0.2f, 1.3f}, {3.01f, 0.26f, 0.8f},
    {4.17f, 0.12f, 0.4f}, {5.43f, 0.1f, 0.25f}, {8.1f, 0.05f, 0.1f}};
// A string that is plucked at a fifth of its length has no fifth harmonic.
constexpr Partial String[] = {{1, 0.5f, 1.5f}, {1.002f, 0.24f, 1.9f}, {2.001f, 0.36f, 1.1f}, {3.004f, 0.22f, 0.75f},
    {4.01f, 0.11f, 0.5f}, {6.03f, 0.08f, 0.3f}, {7.05f, 0.08f, 0.2f}, {8.08f, 0.05f, 0.15f}};
constexpr Partial Bar[] = {{1, 0.85f, 0.55f}, {2.01f, 0.06f, 0.3f}, {3.93f, 0.3f, 0.2f}, {9.3f, 0.12f, 0.06f}};

// The short knocks at the beginning of a note: a mallet on a bell, the body of a string instrument, and wood. Their
// pitches are in hertz, because they are the same for all notes.
constexpr Partial Mallet[] = {{1900, 0.05f, 0.03f}, {3100, 0.04f, 0.02f}};
constexpr Partial Box[] = {{430, 0.1f, 0.12f}, {780, 0.07f, 0.08f}, {2300, 0.07f, 0.025f}};
constexpr Partial Knock[] = {{620, 0.16f, 0.07f}, {1150, 0.14f, 0.04f}, {2700, 0.08f, 0.02f}};

struct Instrument {
    std::span<const Partial> rings, knocks;
};
Instrument Find(Waveform wave) {
    switch (wave) {
        case Waveform::Bell: return {Bell, Mallet};
        case Waveform::Pluck: return {String, Box};
        case Waveform::Wood: return {Bar, Knock};
        default: return {};
    }
}

void Ring(float pitch, float level, float life, const Strike& strike, std::size_t at, std::vector<float>& samples) {
    constexpr float Rate = AudioClip::Rate, Silence = 6.9f;
    if (pitch > 0.45f * Rate) return;
    const float end = strike.held + strike.release;
    const auto count = static_cast<std::size_t>(std::min(life, end) * Rate);
    // Compute the tone by rotating and shrinking a vector. That is much faster than a sine for each sample.
    const float shrinks = std::exp(-Silence / (life * Rate)), angle = 2 * std::numbers::pi_v<float> * pitch / Rate;
    const float along = shrinks * std::cos(angle), across = shrinks * std::sin(angle);
    float x = strike.volume * level, y = 0;
    for (std::size_t i = 0; i < count; ++i) {
        const float left = end - static_cast<float>(i) / Rate;
        const float fall = left < strike.release ? left / strike.release : 1;
        samples[at + i] += y * fall * fall;
        const float turned = x * along - y * across;
        y = x * across + y * along;
        x = turned;
    }
}

}  // namespace

bool AddStruck(Waveform wave, const Strike& strike, std::size_t at, std::vector<float>& samples) {
    const Instrument instrument = Find(wave);
    // Let low notes ring for longer, with louder overtones: a phone's loudspeaker can play only the overtones of such
    // notes.
    const float size = std::pow(523 / strike.pitch, 0.6f);
    for (const Partial& ring : instrument.rings)
        Ring(ring.height * strike.pitch, ring.level * (ring.height < 1.5f ? 1 : size), ring.life * size, strike, at,
            samples);
    for (const Partial& knock : instrument.knocks) Ring(knock.height, knock.level, knock.life, strike, at, samples);
    return !instrument.rings.empty();
}

float Reverb::Process(float sound) {
    constexpr float Feedback = 0.74f, Damping = 0.45f;
    float sum = 0;
    for (Way& way : _ways) sum += way.heard += (1 - Damping) * (way.air[way.place] - way.heard);
    for (Way& way : _ways) {
        way.air[way.place] = sound + Feedback * (way.heard - sum / 2);
        if (++way.place == way.air.size()) way.place = 0;
    }
    return sum;
}

float SoftLimit(float sample) {
    constexpr float Knee = 0.6f, Ceiling = 0.98f;
    const float over = std::abs(sample) - Knee;
    return over <= 0 ? sample : std::copysign(Knee + (Ceiling - Knee) * std::tanh(over / (Ceiling - Knee)), sample);
}

}  // namespace stage
