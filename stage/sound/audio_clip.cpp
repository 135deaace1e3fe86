/*
 * Loads sound files as clips and renders their samples. A WAV file is decoded to samples at once,
 * whereas a JSON file yields voices, from which OnAfterDeserialize works out the length without
 * rendering anything. Make later plays these voices through a Performance, either directly for
 * Samples or on another thread for WithSamples. Both keep the result in `_samples`, so that later
 * calls share it.
 */
#include "stage/sound/audio_clip.h"

#include <SDL.h>

#include "stage/assets/assets.h"
#include "stage/assets/json_text.h"
#include "stage/core/json.h"
#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/sound/performance.h"

namespace stage {

STAGE_REGISTER(AudioClip);

namespace {

// The longest time that one voice may play. This is enough for the longest piece of music.
constexpr float MostSeconds = 1800;
// How much longer a clip with reverb lasts, so that the reverb can fade away.
constexpr float ReverbSeconds = 0.4f;

float Beats(const std::vector<Note>& notes) {
    float beats = 0;
    for (const Note& note : notes) beats += note.beats;
    return beats;
}

// The length of all notes, each with its release. Infinite if a setting makes no sense.
float TotalNoteSeconds(const Voice& voice, float beat) {
    // Every note counts its own release, so the sum can exceed the clip's length. Four notes of
    // 0.5 seconds with a release of 0.12 give 2.48 seconds here, but last only 2.12.
    float seconds = 0;
    for (const Note& note : ReadNotes(voice._notes))
        seconds += note.beats >= 0 ? note.beats * beat + voice._release : INFINITY;
    if (voice._start < 0 || voice._release < 0) return INFINITY;
    return voice._start * beat + seconds * static_cast<float>(voice._repeats);
}

std::shared_ptr<Asset> ReadWave(const AssetFile& file) {
    SDL_AudioSpec spec{};
    Uint8* bytes = nullptr;
    Uint32 size = 0;
    SDL_RWops* source = SDL_RWFromConstMem(file.bytes.data(), static_cast<int>(file.bytes.size()));
    // The 1 makes SDL close `source`, even if loading fails.
    if (!SDL_LoadWAV_RW(source, 1, &spec, &bytes, &size)) {
        LogError("[Stage][Sound] " + file.FileName() + " cannot be read, it stays silent: " + SDL_GetError());
        return nullptr;
    }
    std::vector<std::int16_t> samples;
    SDL_AudioStream* stream =
        SDL_NewAudioStream(spec.format, spec.channels, spec.freq, AUDIO_S16SYS, 1, AudioClip::Rate);
    // Without the flush, the stream could hold back the last samples while it waits for more
    // input.
    if (stream && SDL_AudioStreamPut(stream, bytes, static_cast<int>(size)) == 0 && SDL_AudioStreamFlush(stream) == 0) {
        samples.resize(static_cast<std::size_t>(SDL_AudioStreamAvailable(stream)) / sizeof(std::int16_t));
        SDL_AudioStreamGet(stream, samples.data(), static_cast<int>(samples.size() * sizeof(std::int16_t)));
    }
    SDL_FreeAudioStream(stream);
    SDL_FreeWAV(bytes);
    return std::make_shared<AudioClip>(std::move(samples));
}

std::shared_ptr<Asset> ReadNotesOrWave(const AssetFile& file) {
    if (file.ending == ".wav") return ReadWave(file);
    auto json = ParseJsonFile(file.bytes, file.FileName());
    if (!json || !json->is_object() || json->value("class", "") != "AudioClip") return nullptr;
    json->erase("class");
    auto clip = std::make_shared<AudioClip>();
    ReadContext context;
    FromJson(*json, *clip, context);
    LogProblems(context, file.bytes, file.FileName());
    // Unless the file may stay packed, a short clip is rendered while it loads, so that
    // WithSamples can answer at once.
    if (!file.mayStayPacked && !clip->IsLong()) clip->Samples();
    return clip;
}

const AssetLoader loadSounds(
    TypeInfo::Of<AudioClip>(), {".json", ".wav"}, ReadNotesOrWave, AssetLoader::Runs::AnyThread);

}  // namespace

// 64000 samples last 2 seconds. As `_samples` is set from the start, IsLong is false however long
// the recording is.
AudioClip::AudioClip(std::vector<std::int16_t> samples)
    : _length(static_cast<float>(samples.size()) / Rate),
      _samples(std::make_shared<const std::vector<std::int16_t>>(std::move(samples))) {}

void AudioClip::OnAfterDeserialize(ReadContext& context) {
    const float beat = 60 / std::max(_tempo, 1.0f);
    // The negation also catches NaN, which results from infinite seconds times zero repeats.
    const auto isEndless = [&](const Voice& voice) { return !(TotalNoteSeconds(voice, beat) <= MostSeconds); };
    if (std::erase_if(_voices, isEndless) > 0)
        context.Report("a voice that takes more than half an hour to play is left out");
    for (const Voice& voice : _voices) {
        const float beats = voice._start + Beats(ReadNotes(voice._notes)) * static_cast<float>(voice._repeats);
        // The voice that ends last sets the length. At tempo 120, 5 beats with a release of 0.12
        // make 2.62 seconds, or 2.5 in a loop.
        _length = std::max(_length, beats * beat + (_isLoop ? 0 : voice._release));
    }
    if (_hall > 0 && !_isLoop) _length += ReverbSeconds;
}

AudioClip::SampleData AudioClip::Samples() const {
    if (!_samples) _samples = Make();
    return _samples;
}

// The background step writes only to `made`, and the step after it stores the result in the clip.
// Both hold the clip, so it outlives the work.
void AudioClip::WithSamples(const std::shared_ptr<const AudioClip>& clip, LateCallback<const SampleData&> done) {
    if (clip->_samples) return done.Take()(clip->_samples);
    auto made = std::make_shared<SampleData>();
    Get<Loop>().InBackground(
        InAnyCase([clip, made] { *made = clip->Make(); }), InAnyCase([clip, made, done = done.Take()] {
            // Another call may have stored samples in the meantime. Keep those, so that all users
            // share one copy.
            if (!clip->_samples) clip->_samples = *made;
            done(clip->_samples);
        }));
}

AudioClip::SampleData AudioClip::Make() const {
    return std::make_shared<const std::vector<std::int16_t>>(Performance(*this).Next(_length));
}

STAGE_COMPILE(AudioClip);

}  // namespace stage
