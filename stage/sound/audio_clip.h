// Something to hear. Written down as notes, so that the game needs no recordings; or a WAV file.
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
#include "stage/sound/instruments.h"

namespace stage {

// Notes one after the other: a name and an octave, or "-" for silence; after a colon its length in beats, 1 by default.
// "C5>C6" slides from one to the other, unless it is struck. Noise is heard around the height of its note.
struct Voice {
    Waveform _wave = Waveform::Sine;
    std::string _notes;
    float _volume = 0.5f;
    // Seconds until a note is at its loudest, unless it is struck, and until it has died away after its time.
    float _attack = 0.005f;
    float _release = 0.12f;
    // In beats.
    float _start = 0;
    int _repeats = 1;
    // How much the notes differ in time and loudness, as those of a hand do: 0 to 1.
    float _looseness = 0;
    STAGE_DESCRIBE(Voice, (), _wave, _notes, _volume, _attack, _release, _start, _repeats, _looseness)
};

class AudioClip final : public Asset {
public:
    static constexpr int Rate = 32000;
    static constexpr float Loudest = 32767;

    // Silence of some length.
    explicit AudioClip(float seconds = 0) : _length(seconds) {}
    explicit AudioClip(std::vector<std::int16_t> samples);

    // Without its folder: "music_Lobby_theme".
    std::string Name() const { return AssetName().substr(AssetName().rfind('/') + 1); }
    // Seconds.
    float Length() const { return _length; }
    // Minutes of samples would take megabytes: such a piece is made while it plays, see Music.
    bool IsLong() const { return !_samples && _length > 10; }
    // One channel, Rate per second, up to Loudest. They stay in memory.
    using SampleData = std::shared_ptr<const std::vector<std::int16_t>>;
    SampleData Samples() const;
    // Answers at once when they are there. Else another thread makes them, since that may take longer than a frame.
    static void WithSamples(const std::shared_ptr<const AudioClip>& clip, std::function<void(const SampleData&)> done);

    void OnAfterDeserialize(ReadContext& context);

private:
    friend class Performance;
    SampleData Make() const;

    float _tempo = 120;
    std::vector<Voice> _voices;
    // A loop ends in time instead of when the last note has died away.
    bool _isLoop = false;
    // How much the hall answers: 0.1 is a small one.
    float _hall = 0;
    float _length = 0;
    mutable SampleData _samples;

    STAGE_DESCRIBE(AudioClip, (), _tempo, _voices, _isLoop, _hall)
};

STAGE_COMPILED_ONCE(AudioClip);

}  // namespace stage
