/*
 * Plays sounds through an SDL device that asks for samples on a thread of its own. The constructor
 * opens the device in the background and starts it during the loop's Arrivals phase. Add puts
 * sounds into a shared list, and each device callback lets Mix add them up, with GoesOn fetching
 * or repeating samples as they run out. The mutex is held during the whole of Mix, so a change
 * made through Change falls between two buffers.
 */
#include "stage/sound/speaker.h"

#include <SDL.h>

#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/main_thread.h"
#include "stage/core/stage.h"
#include "stage/sound/music.h"

namespace stage {

Speaker::Speaker(Stage& stage) {
    if (stage.Options().headless || stage.Options().drivenClocks) return;
    // Open the device on another thread, because that takes a frame or longer.
    _opening = std::async(std::launch::async, [this] {
        NameThread("sound device");
        return OpenDevice();
    });
    Loop& loop = stage.Get<Loop>();
    _opened = loop.At(Phase::Arrivals).Subscribe([this, &loop] {
        // A timeout of zero only asks whether the result is there, so no frame waits for the
        // device.
        if (_opening.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
        _device = _opening.get();
        // The loop may have been hidden while _device was still 0 and OnPause had no effect, so
        // take the current state here. If opening failed, nothing will play the waiting sounds, so
        // let go of their samples.
        if (_device) SDL_PauseAudioDevice(_device, loop.IsHidden());
        else
            for (const auto& sound : std::exchange(_sounds, {})) *sound = {};
        _opened.End();
    });
    _pausing = loop.OnPause.Subscribe([this](bool isPaused) {
        if (_device) SDL_PauseAudioDevice(_device, isPaused);
    });
}

// Opens the sound device, which stays paused until SDL_PauseAudioDevice starts it. Returns 0 if that fails.
unsigned Speaker::OpenDevice() {
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) {
        Log(std::string("[Stage][Sound] no sound device, the game plays silently: ") + SDL_GetError());
        return 0;
    }
    SDL_AudioSpec wanted{};
    wanted.freq = AudioClip::Rate;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = 1;
    wanted.samples = 512;
    wanted.userdata = this;
    wanted.callback = [](void* speaker, Uint8* output, int bytes) {
        // Mix adds to what the buffer holds, so it has to start as silence.
        std::fill_n(output, bytes, Uint8{0});
        static_cast<Speaker*>(speaker)->Mix(
            reinterpret_cast<float*>(output), static_cast<std::size_t>(bytes) / sizeof(float));
    };
    // The final 0 allows no deviation from the wanted format. SDL converts if necessary, and the
    // callback can count on mono floats.
    const SDL_AudioDeviceID device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (!device)
        Log(std::string("[Stage][Sound] the sound device cannot be opened, the game plays silently: ") +
            SDL_GetError());
    return device;
}

Speaker::~Speaker() {
    // The opening thread uses this object, so wait for it, and close a device that was opened but
    // never collected.
    if (_opening.valid()) _device = _opening.get();
    if (_device) SDL_CloseAudioDevice(_device);
}

void Speaker::Add(std::shared_ptr<Sound> sound) {
    std::lock_guard lock(_mutex);
    _sounds.push_back(std::move(sound));
}

// Called when all samples of a sound have been played. Returns false if the sound has ended, or if its next samples
// aren't ready.
bool Speaker::GoesOn(Sound& sound) {
    const std::size_t heard = sound.samples->size();
    // An empty clip stops even if it loops: otherwise, Mix would ask for its next sample forever.
    sound.isStopped = sound.music ? !sound.loop && sound.music->IsAtEnd() : !sound.loop || heard == 0;
    if (sound.isStopped) return false;
    if (sound.music) {
        AudioClip::SampleData next = sound.music->Next();
        // The position stays past the end, so the next call of Mix tries again. Until then, the
        // sound is silent but stays in the list.
        if (!next) return false;
        sound.samples = std::move(next);
    }
    // Keep the part beyond the end: after 1000 samples, position 1000.5 becomes 0.5, so a changed
    // pitch runs on evenly.
    sound.position -= static_cast<double>(heard);
    return true;
}

void Speaker::Mix(float* output, std::size_t count) {
    std::lock_guard lock(_mutex);
    for (const auto& sound : _sounds) {
        if (!sound->samples) continue;
        const float volume = sound->volume / AudioClip::Loudest;
        for (std::size_t i = 0; i < count && !sound->isStopped;) {
            // The fraction is dropped, not blended: a pitch of 1.5 plays the samples 0, 1, 3, 4,
            // 6.
            const auto place = static_cast<std::size_t>(sound->position);
            if (place >= sound->samples->size()) {
                if (!GoesOn(*sound)) break;
                continue;
            }
            output[i++] += (*sound->samples)[place] * volume;
            sound->position += sound->pitch;
        }
    }
    std::erase_if(_sounds, [](const auto& sound) { return sound->isStopped; });
    for (std::size_t i = 0; i < count; ++i) output[i] = SoftLimit(output[i]);
}

}  // namespace stage
