/*
 * Plays a clip by giving the Speaker a sound, and tracks the position separately in OnUpdate. That
 * is why a clip also ends when `_sound` is null. The sound is shared with the Speaker, so once it
 * has been added, its fields are changed only inside Speaker::Change.
 */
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

// Stopping first ensures that OnUpdate doesn't go on playing when the new clip is null.
void AudioSource::SetClip(std::shared_ptr<const AudioClip> clip) {
    Stop();
    _clip = std::move(clip);
}

std::shared_ptr<Speaker::Sound> AudioSource::MakeSound() const {
    Speaker& speaker = Get<Speaker>();
    if (!speaker.HasDevice()) return nullptr;
    auto sound = std::make_shared<Speaker::Sound>();
    sound->volume = _isMuted ? 0 : _volume;
    sound->pitch = _pitch;
    sound->loop = _loops;
    if (_clip->IsLong()) {
        // A long clip starts with an empty block, while Music makes the first real one in the
        // background.
        sound->samples = std::make_shared<const std::vector<std::int16_t>>();
        sound->music = std::make_shared<Music>(_clip);
        sound->music->Prepare();
    } else {
        // The callback holds the sound, not this component, which may be gone when the samples
        // arrive.
        AudioClip::WithSamples(_clip, InAnyCase([sound](const AudioClip::SampleData& samples) {
            Get<Speaker>().Change([&] { sound->samples = samples; });
        }));
    }
    speaker.Add(sound);
    return sound;
}

void AudioSource::Play() {
    // Don't play while the component is disabled: it isn't updated then, so the clip would never end.
    if (!_clip || !IsEnabled() || !GetObject().IsActiveInHierarchy()) return;
    // Stop the old sound before its pointer is replaced, as it can't be reached from here
    // afterwards.
    if (_sound) Get<Speaker>().Change([this] { _sound->isStopped = true; });
    _sound = MakeSound();
    _isPlaying = true;
    _position = 0;
}

void AudioSource::Stop() {
    _isPlaying = false;
    _position = 0;
    if (!_sound) return;
    Get<Speaker>().Change([this] { _sound->isStopped = true; });
    _sound.reset();
}

void AudioSource::OnUpdate() {
    if (!_isPlaying) return;
    _position += Get<Clock>().UnscaledDeltaTime() * _pitch;
    const float length = _clip->Length();
    if (_position < length) return;
    // Keeps the overshoot: position 2.6 in a clip of 2.5 seconds becomes 0.1. A clip of length
    // zero ends even if it loops, as fmod would return NaN.
    if (_loops && length > 0) {
        _position = std::fmod(_position, length);
        return;
    }
    _isPlaying = false;
    _position = 0;
    // Unlike Stop, this doesn't mark the sound as stopped, but only lets go of it.
    _sound.reset();
}

void AudioSource::Follow() {
    if (!_sound) return;
    Get<Speaker>().Change([this] {
        _sound->volume = _isMuted ? 0 : _volume;
        _sound->pitch = _pitch;
        _sound->loop = _loops;
    });
}

void AudioSource::SetVolume(float volume) {
    _volume = std::clamp(volume, 0.0f, 1.0f);
    Follow();
}

void AudioSource::SetPitch(float pitch) {
    // The lower limit keeps the position moving forward, so that the clip can end.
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
