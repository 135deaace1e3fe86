#include "stage/sound/performance.h"

#include <charconv>
#include <numbers>
#include <random>

#include "stage/core/log.h"

namespace stage {

namespace {

constexpr float Turn = 2 * std::numbers::pi_v<float>;
// After this many samples, the reverb of a sound can no longer be heard.
constexpr std::size_t ReverbSamples = AudioClip::Rate;

// Returns the pitch of a note such as "F#4", or 0 if it isn't one.
float Pitch(std::string_view name) {
    constexpr std::string_view letters = "C D EF G A B";
    if (name.size() < 2) return 0;
    const std::size_t letter = letters.find(name[0]);
    if (letter == std::string_view::npos || name[0] == ' ') return 0;
    const bool isSharp = name[1] == '#';
    const int octave = name.back() - '0';
    const int key = 12 * (octave + 1) + static_cast<int>(letter) + (isSharp ? 1 : 0);
    return 440 * std::exp2(static_cast<float>(key - 69) / 12);
}

// Returns the value of a wave at this fraction of its period. A square wave is made without its high overtones: they
// would sound like wrong notes.
float Shape(Waveform wave, float turn) {
    switch (wave) {
        case Waveform::Triangle: return 1 - 4 * std::abs(turn - 0.5f);
        case Waveform::Square:
            return 0.7f * (std::sin(Turn * turn) + std::sin(3 * Turn * turn) / 3 + std::sin(5 * Turn * turn) / 5);
        default: return std::sin(Turn * turn);
    }
}

// Noise around one pitch, for wind, brushes and rattles.
class FilteredNoise {
public:
    explicit FilteredNoise(std::uint_fast32_t seed = 1) : _chance(seed) {}

    float Next(float pitch) {
        const float step = 2 * std::sin(std::numbers::pi_v<float> * std::min(pitch, 5000.0f) / AudioClip::Rate);
        _low += step * _band;
        _band += step * (Chance() - _low - _band);
        return _band;
    }
    // Returns a random number from -1 to 1.
    float Chance() { return static_cast<float>(_chance()) / static_cast<float>(std::minstd_rand::max()) * 2 - 1; }

private:
    std::minstd_rand _chance;
    float _low = 0, _band = 0;
};

}  // namespace

std::vector<Note> ReadNotes(std::string_view text) {
    std::vector<Note> notes;
    while (!text.empty()) {
        const std::size_t end = std::min(text.find(' '), text.size());
        std::string_view word = text.substr(0, end);
        text.remove_prefix(std::min(end + 1, text.size()));
        if (word.empty()) continue;
        Note note;
        if (const std::size_t colon = word.find(':'); colon != std::string_view::npos) {
            std::from_chars(word.data() + colon + 1, word.data() + word.size(), note.beats);
            word = word.substr(0, colon);
        }
        const std::size_t slide = std::min(word.find('>'), word.size());
        note.from = Pitch(word.substr(0, slide));
        note.to = slide < word.size() ? Pitch(word.substr(slide + 1)) : note.from;
        if (note.from == 0 && word != "-")
            LogWarning("[Stage][Sound] \"" + std::string(word) + "\" is not a note such as \"C4\"; it stays silent");
        notes.push_back(note);
    }
    return notes;
}

// A note at its place in the clip. Its timing and volume vary a little, as if a person were playing.
struct Performance::PlayedNote {
    Waveform wave = Waveform::Sine;
    Note note;
    float volume = 0, attack = 0, held = 0, release = 0;
    std::size_t first = 0;
    FilteredNoise noise;

    std::size_t Count() const { return static_cast<std::size_t>((held + release) * AudioClip::Rate); }
    void Play(std::size_t at, std::vector<float>& samples) const;
};

void Performance::PlayedNote::Play(std::size_t at, std::vector<float>& samples) const {
    if (AddStruck(wave, {note.from, volume, held, release}, at, samples)) return;
    FilteredNoise air = noise;
    float turn = 0;
    for (std::size_t i = 0; i < Count(); ++i) {
        const float age = static_cast<float>(i) / AudioClip::Rate;
        const float rise = attack > 0 ? std::min(age / attack, 1.0f) : 1;
        const float fall = age > held ? std::max(1 - (age - held) / release, 0.0f) : 1;
        const float pitch = std::lerp(note.from, note.to, std::min(age / held, 1.0f));
        turn += pitch / AudioClip::Rate;
        turn -= std::floor(turn);
        samples[at + i] +=
            volume * rise * fall * fall * (wave == Waveform::Noise ? air.Next(pitch) : Shape(wave, turn));
    }
}

Performance::Performance(const AudioClip& clip)
    : _end(static_cast<std::size_t>(clip._length * AudioClip::Rate)), _reverbLevel(clip._hall) {
    constexpr float LatestNote = 0.02f, SoftestNote = 0.4f;
    const float beat = 60 / std::max(clip._tempo, 1.0f);
    // Give each voice and each note its own random numbers, so that no two sound the same.
    std::mt19937 seeds;
    for (const Voice& voice : clip._voices) {
        const std::vector<Note> notes = ReadNotes(voice._notes);
        FilteredNoise hand(seeds());
        float start = voice._start * beat;
        for (int repeat = 0; repeat < voice._repeats; ++repeat)
            for (const Note& note : notes) {
                const float held = note.beats * beat;
                const float late = voice._looseness * LatestNote * std::abs(hand.Chance());
                const float volume = voice._volume * (1 - voice._looseness * SoftestNote * std::abs(hand.Chance()));
                const auto first = static_cast<std::size_t>((start + late) * AudioClip::Rate);
                start += held;
                if (note.from <= 0) continue;
                _notes.push_back(
                    {voice._wave, note, volume, voice._attack, held, voice._release, first, FilteredNoise(seeds())});
                _longestNote = std::max(_longestNote, _notes.back().Count());
            }
    }
    _sounding.resize(_longestNote);
    if (!clip._isLoop) return;
    // The last notes of a loop are still heard when it starts again, so make their samples first.
    _place = _end - std::min(_end, _longestNote + ReverbSamples);
    Next(clip._length);
}

Performance::~Performance() = default;

std::vector<std::int16_t> Performance::Next(float seconds) {
    if (IsAtEnd()) _place = 0;
    const std::size_t count = std::min(static_cast<std::size_t>(seconds * AudioClip::Rate), _end - _place);
    _sounding.resize(count + _longestNote);
    for (const PlayedNote& note : _notes)
        if (note.first >= _place && note.first < _place + count) note.Play(note.first - _place, _sounding);
    std::vector<std::int16_t> samples(count);
    for (std::size_t i = 0; i < count; ++i) {
        const float answer = _reverbLevel > 0 ? _reverbLevel * _reverb.Process(_sounding[i]) : 0;
        samples[i] = static_cast<std::int16_t>(SoftLimit(_sounding[i] + answer) * AudioClip::Loudest);
    }
    _sounding.erase(_sounding.begin(), _sounding.begin() + static_cast<std::ptrdiff_t>(count));
    _place += count;
    return samples;
}

}  // namespace stage
