// A sound. It is either written down as notes, so that the game needs no recordings, or read from a WAV file.
//
//     { "class": "AudioClip", "_tempo": 120, "_voices": [{ "_wave": "Bell", "_notes": "C5 E5:0.5 G5:0.5 -:1 C6:2" }] }
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "stage/assets/asset.h"
#include "stage/core/describe.h"
#include "stage/core/late_callback.h"
#include "stage/sound/instruments.h"

namespace stage {

// One part of a clip. Its `_notes` are played one after another. A note consists of a name and an octave, such as "C5".
// "-" is a silence. A note lasts one beat, unless a colon and another number of beats follow. "C5>C6" slides from one
// note to the other, except for Bell, Pluck and Wood. Noise sounds around the pitch of its note.
struct Voice {
    Waveform _wave = Waveform::Sine;
    std::string _notes;
    float _volume = 0.5f;
    // How many seconds a note takes to reach its full volume, and to fade away after its end. Bell, Pluck and Wood
    // ignore `_attack`.
    float _attack = 0.005f;
    float _release = 0.12f;
    // When the first note begins, in beats.
    float _start = 0;
    int _repeats = 1;
    // How much the notes differ in timing and volume, from 0 to 1. The higher the value, the more it sounds as if a
    // person were playing.
    float _looseness = 0;
    STAGE_DESCRIBE(Voice, (), _wave, _notes, _volume, _attack, _release, _start, _repeats, _looseness)
};

class AudioClip final : public Asset {
public:
    static constexpr int Rate = 32000;
    static constexpr float Loudest = 32767;

    // Makes a silent clip of this length in seconds.
    explicit AudioClip(float seconds = 0) : _length(seconds) {}
    explicit AudioClip(std::vector<std::int16_t> samples);

    // The name without its folder, such as "music_Lobby_theme".
    std::string Name() const { return AssetName().substr(AssetName().rfind('/') + 1); }
    // Seconds.
    float Length() const { return _length; }
    // Whether the samples would take up a lot of memory. If so, Music makes them while the clip plays.
    bool IsLong() const { return !_samples && _length > 10; }
    // The samples of one channel, with `Rate` samples per second. Their values are between -`Loudest` and `Loudest`.
    using SampleData = std::shared_ptr<const std::vector<std::int16_t>>;
    // Returns the samples. The first call makes them, and keeps them in memory.
    SampleData Samples() const;
    // Passes the samples to `done`: immediately if they exist, otherwise when another thread has made them. That may
    // take longer than a frame.
    static void WithSamples(const std::shared_ptr<const AudioClip>& clip, LateCallback<const SampleData&> done);

    void OnAfterDeserialize(ReadContext& context);

private:
    friend class Performance;
    SampleData Make() const;

    float _tempo = 120;
    std::vector<Voice> _voices;
    // Whether the clip is made to be repeated without a gap. It then ends exactly after its last beat, not when the
    // last note has faded away.
    bool _isLoop = false;
    // How strong the reverb is. 0.1 sounds like a small hall.
    float _hall = 0;
    float _length = 0;
    mutable SampleData _samples;

    STAGE_DESCRIBE(AudioClip, (), _tempo, _voices, _isLoop, _hall)
};

STAGE_COMPILED_ONCE(AudioClip);

}  // namespace stage
