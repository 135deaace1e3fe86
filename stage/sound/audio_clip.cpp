#include "stage/sound/audio_clip.h"

#include <charconv>
#include <numbers>
#include <random>

#include <SDL.h>

#include "stage/assets/assets.h"
#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"

namespace stage {

STAGE_REGISTER(AudioClip);

namespace {

// What one voice may play, the longest piece of music included.
constexpr float MostSeconds = 1800;
// Until the hall is quiet again after a sound.
constexpr float HallSeconds = 0.4f;
// Music is made in parts: minutes of it, as it is mixed, would need four times the room of what is played.
constexpr std::size_t PartLength = 4 * AudioClip::Rate;
// How far back the hall still answers.
constexpr std::size_t HallMemory = AudioClip::Rate;
constexpr float Turn = 2 * std::numbers::pi_v<float>;

struct Note {
    // Hertz; 0 is silence.
    float from = 0, to = 0;
    float beats = 1;
};

// "F#4"; 0 when it is no note.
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
            LogWarning("[Stage][Sound] \"" + std::string(word) + "\" is no note; it stays silent");
        notes.push_back(note);
    }
    return notes;
}

float Beats(const std::vector<Note>& notes) {
    float beats = 0;
    for (const Note& note : notes) beats += note.beats;
    return beats;
}

// All its notes after each other, with their ends; infinite when some setting makes no sense.
float SecondsOfWork(const Voice& voice, float beat) {
    float seconds = 0;
    for (const Note& note : ReadNotes(voice._notes))
        seconds += note.beats >= 0 ? note.beats * beat + voice._release : INFINITY;
    if (voice._start < 0 || voice._release < 0) return INFINITY;
    return voice._start * beat + seconds * static_cast<float>(voice._repeats);
}

// `turn` is the part of a turn that has passed. Higher overtones would fold back as false notes.
float Shape(Waveform wave, float turn) {
    switch (wave) {
        case Waveform::Triangle: return 1 - 4 * std::abs(turn - 0.5f);
        case Waveform::Square:
            return 0.7f * (std::sin(Turn * turn) + std::sin(3 * Turn * turn) / 3 + std::sin(5 * Turn * turn) / 5);
        default: return std::sin(Turn * turn);
    }
}

// Wind, brushes, a rattle: what is left of noise around one height.
class Breath {
public:
    float Next(float pitch) {
        const float step = 2 * std::sin(std::numbers::pi_v<float> * std::min(pitch, 5000.0f) / AudioClip::Rate);
        _low += step * _band;
        _band += step * (Chance() - _low - _band);
        return _band;
    }
    // From -1 to 1.
    float Chance() { return static_cast<float>(_chance()) / static_cast<float>(std::minstd_rand::max()) * 2 - 1; }

private:
    std::minstd_rand _chance{1};
    float _low = 0, _band = 0;
};

// A note in its place in the clip, as a hand plays it.
struct PlayedNote {
    const Voice* voice = nullptr;
    Note note;
    float held = 0, volume = 0;
    std::size_t first = 0;
    Breath breath;

    std::size_t Count() const { return static_cast<std::size_t>((held + voice->_release) * AudioClip::Rate); }
};

std::vector<PlayedNote> NotesOf(const std::vector<Voice>& voices, float beat) {
    constexpr float LatestNote = 0.02f, SoftestNote = 0.4f;
    std::vector<PlayedNote> played;
    for (const Voice& voice : voices) {
        const std::vector<Note> notes = ReadNotes(voice._notes);
        Breath hand;
        float start = voice._start * beat;
        for (int repeat = 0; repeat < voice._repeats; ++repeat)
            for (const Note& note : notes) {
                const float held = note.beats * beat;
                const float late = voice._looseness * LatestNote * std::abs(hand.Chance());
                const float volume = voice._volume * (1 - voice._looseness * SoftestNote * std::abs(hand.Chance()));
                if (note.from > 0)
                    played.push_back(
                        {&voice, note, held, volume, static_cast<std::size_t>((start + late) * AudioClip::Rate), hand});
                start += held;
            }
    }
    return played;
}

void Play(const PlayedNote& played, std::size_t at, std::vector<float>& samples) {
    auto [voice, note, held, volume, first, breath] = played;
    if (AddStruck(voice->_wave, {note.from, volume, held, voice->_release}, at, samples)) return;
    float turn = 0;
    for (std::size_t i = 0; i < played.Count(); ++i) {
        const float age = static_cast<float>(i) / AudioClip::Rate;
        const float rise = voice->_attack > 0 ? std::min(age / voice->_attack, 1.0f) : 1;
        const float fall = age > held ? std::max(1 - (age - held) / voice->_release, 0.0f) : 1;
        const float pitch = std::lerp(note.from, note.to, std::min(age / held, 1.0f));
        turn += pitch / AudioClip::Rate;
        turn -= std::floor(turn);
        samples[at + i] += volume * rise * fall * fall *
                           (voice->_wave == Waveform::Noise ? breath.Next(pitch) : Shape(voice->_wave, turn));
    }
}

std::shared_ptr<Asset> ReadWave(const AssetFile& file) {
    SDL_AudioSpec spec{};
    Uint8* bytes = nullptr;
    Uint32 size = 0;
    SDL_RWops* source = SDL_RWFromConstMem(file.bytes.data(), static_cast<int>(file.bytes.size()));
    if (!SDL_LoadWAV_RW(source, 1, &spec, &bytes, &size)) {
        LogError("[Stage][Sound] " + file.FileName() + " cannot be read, it stays silent: " + SDL_GetError());
        return nullptr;
    }
    std::vector<std::int16_t> samples;
    SDL_AudioStream* stream =
        SDL_NewAudioStream(spec.format, spec.channels, spec.freq, AUDIO_S16SYS, 1, AudioClip::Rate);
    if (stream && SDL_AudioStreamPut(stream, bytes, static_cast<int>(size)) == 0 && SDL_AudioStreamFlush(stream) == 0) {
        samples.resize(static_cast<std::size_t>(SDL_AudioStreamAvailable(stream)) / sizeof(std::int16_t));
        SDL_AudioStreamGet(stream, samples.data(), static_cast<int>(samples.size() * sizeof(std::int16_t)));
    }
    SDL_FreeAudioStream(stream);
    SDL_FreeWAV(bytes);
    return std::make_shared<AudioClip>(std::move(samples));
}

const AssetLoader loadWaves(TypeInfo::Of<AudioClip>(), {".wav"}, ReadWave, AssetLoader::Runs::AnyThread);

}  // namespace

AudioClip::AudioClip(std::vector<std::int16_t> samples)
    : _length(static_cast<float>(samples.size()) / Rate),
      _samples(std::make_shared<const std::vector<std::int16_t>>(std::move(samples))) {}

void AudioClip::OnAfterDeserialize(ReadContext& context) {
    const float beat = 60 / std::max(_tempo, 1.0f);
    const auto isEndless = [&](const Voice& voice) { return !(SecondsOfWork(voice, beat) <= MostSeconds); };
    if (std::erase_if(_voices, isEndless) > 0) context.Report("a voice that takes so long is left out");
    for (const Voice& voice : _voices) {
        const float beats = voice._start + Beats(ReadNotes(voice._notes)) * static_cast<float>(voice._repeats);
        _length = std::max(_length, beats * beat + (_isLoop ? 0 : voice._release));
    }
    if (_hall > 0 && !_isLoop) _length += HallSeconds;
}

AudioClip::SampleData AudioClip::Samples() const {
    if (!_samples) _samples = Make();
    return _samples;
}

void AudioClip::WithSamples(const std::shared_ptr<const AudioClip>& clip, std::function<void(const SampleData&)> done) {
    if (clip->_samples) return done(clip->_samples);
    auto made = std::make_shared<SampleData>();
    Get<Loop>().InBackground([clip, made] { *made = clip->Make(); },
                             [clip, made, done = std::move(done)] {
                                 if (!clip->_samples) clip->_samples = *made;
                                 done(clip->_samples);
                             });
}

AudioClip::SampleData AudioClip::Make() const {
    const auto notes = NotesOf(_voices, 60 / std::max(_tempo, 1.0f));
    std::size_t longest = 0;
    for (const PlayedNote& note : notes) longest = std::max(longest, note.Count());
    std::vector<std::int16_t> made(static_cast<std::size_t>(_length * Rate));
    const std::size_t part = std::min(made.size(), PartLength);
    // What the hall has just heard, the part that is being made, and what of its notes sounds on after it.
    std::vector<float> samples(HallMemory + part + longest);
    const auto make = [&](std::size_t begin) {
        std::fill_n(samples.begin(), part, 0.0f);
        std::ranges::rotate(samples, samples.begin() + static_cast<std::ptrdiff_t>(part));
        for (const PlayedNote& note : notes)
            if (note.first >= begin && note.first < begin + part) Play(note, HallMemory + note.first - begin, samples);
        std::vector<float> heard(samples.begin(), samples.end() - static_cast<std::ptrdiff_t>(longest));
        AddHall(_hall, false, heard);
        for (std::size_t i = 0; i < std::min(part, made.size() - begin); ++i)
            made[begin + i] = static_cast<std::int16_t>(SoftLimit(heard[HallMemory + i]) * Loudest);
    };
    // The end of a loop sounds on into its beginning.
    if (_isLoop) make(made.size() - part);
    for (std::size_t begin = 0; begin < made.size(); begin += part) make(begin);
    return std::make_shared<const std::vector<std::int16_t>>(std::move(made));
}

STAGE_COMPILE(AudioClip);

}  // namespace stage
