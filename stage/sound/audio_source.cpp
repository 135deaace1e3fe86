#include "stage/sound/audio_source.h"

#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/scene/object.h"
#include "stage/sound/music.h"

namespace stage {

STAGE_REGISTER(AudioSource);

void AudioSource::OnWake() {
    if (_playOnWake) Play();
}

void AudioSource::SetClip(std::shared_ptr<const AudioClip> clip) {
    Stop();
    _clip = std::move(clip);
}

std::shared_ptr<Speaker::Sound> AudioSource::Sound(const std::shared_ptr<const AudioClip>& clip, bool loops) const {
    Speaker& speaker = Get<Speaker>();
    if (!speaker.HasDevice()) return nullptr;
    auto sound = std::make_shared<Speaker::Sound>();
    sound->volume = _isMuted ? 0 : _volume;
    sound->pitch = _pitch;
    sound->loop = loops;
    if (clip->IsLong()) {
        sound->samples = std::make_shared<const std::vector<std::int16_t>>();
        sound->music = std::make_shared<Music>(clip);
        sound->music->Prepare();
    } else {
        AudioClip::WithSamples(clip, [sound](const AudioClip::SampleData& samples) {
            Get<Speaker>().Change([&] { sound->samples = samples; });
        });
    }
    speaker.Add(sound);
    return sound;
}

bool AudioSource::CanPlay() const { return IsEnabled() && GetObject().IsActiveInHierarchy(); }

void AudioSource::Play() {
    if (!_clip || !CanPlay()) return;
    if (_sound) Get<Speaker>().Change([this] { _sound->isStopped = true; });
    _sound = Sound(_clip, _loops);
    _isPlaying = true;
    _position = 0;
}

void AudioSource::PlayOnce(const std::shared_ptr<const AudioClip>& clip) {
    if (clip && CanPlay()) _once.push_back({clip->Length(), Sound(clip, false)});
}

void AudioSource::Stop() {
    _isPlaying = false;
    _position = 0;
    if (!IsHeard()) return;
    Get<Speaker>().Change([this] {
        if (_sound) _sound->isStopped = true;
        for (const Playing& playing : _once)
            if (playing.sound) playing.sound->isStopped = true;
    });
    _sound.reset();
    _once.clear();
}

void AudioSource::OnUpdate() {
    const float passed = Get<Clock>().UnscaledDeltaTime() * _pitch;
    for (Playing& playing : _once) playing.left -= passed;
    std::erase_if(_once, [](const Playing& playing) { return playing.left <= 0; });
    if (!_isPlaying) return;
    _position += passed;
    const float length = _clip->Length();
    if (_position < length) return;
    if (_loops && length > 0) {
        _position = std::fmod(_position, length);
        return;
    }
    _isPlaying = false;
    _position = 0;
    _sound.reset();
}

void AudioSource::Follow() {
    if (!IsHeard()) return;
    Get<Speaker>().Change([this] {
        const auto follow = [this](Speaker::Sound* sound) {
            if (!sound) return;
            sound->volume = _isMuted ? 0 : _volume;
            sound->pitch = _pitch;
        };
        follow(_sound.get());
        if (_sound) _sound->loop = _loops;
        for (const Playing& playing : _once) follow(playing.sound.get());
    });
}

void AudioSource::SetVolume(float volume) {
    _volume = std::clamp(volume, 0.0f, 1.0f);
    Follow();
}

void AudioSource::SetPitch(float pitch) {
    _pitch = std::max(pitch, 0.01f);
    Follow();
}

void AudioSource::SetMuted(bool muted) {
    _isMuted = muted;
    Follow();
}

void AudioSource::SetLoops(bool loops) {
    _loops = loops;
    Follow();
}

}  // namespace stage
