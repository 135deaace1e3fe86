// Plays clips. They end on time, even if there is no sound device.
#pragma once

#include <memory>
#include <vector>

#include "stage/scene/component.h"
#include "stage/sound/audio_clip.h"
#include "stage/sound/speaker.h"

namespace stage {

class AudioSource final : public Component {
public:
    const std::shared_ptr<const AudioClip>& Clip() const { return _clip; }
    // Sets the clip to play, and stops the one that is playing.
    void SetClip(std::shared_ptr<const AudioClip> clip);

    void Play();
    void Stop();
    bool IsPlaying() const { return _isPlaying; }
    // The place in the clip, in seconds.
    float Position() const { return _position; }

    float Volume() const { return _volume; }
    void SetVolume(float volume);
    // The speed of the sound. At 2, a clip plays twice as fast and an octave higher.
    float Pitch() const { return _pitch; }
    void SetPitch(float pitch);
    int Priority() const { return _priority; }
    void SetPriority(int priority) { _priority = priority; }
    bool IsMuted() const { return _isMuted; }
    void SetMuted(bool muted);
    bool Loops() const { return _loops; }
    void SetLoops(bool loops);

    void OnWake() override;
    void OnUpdate() override;
    void OnDisable() override { Stop(); }

private:
    std::shared_ptr<Speaker::Sound> MakeSound() const;
    void Follow();

    std::shared_ptr<const AudioClip> _clip;
    float _volume = 1;
    float _pitch = 1;
    int _priority = 128;
    bool _isMuted = false;
    bool _loops = false;
    bool _playOnWake = false;

    bool _isPlaying = false;
    float _position = 0;
    // Null if no clip is playing, or if there is no sound device.
    std::shared_ptr<Speaker::Sound> _sound;

    STAGE_DESCRIBE(AudioSource, (Component), Play, Stop, SetVolume, _clip, _volume, _pitch, _priority, _isMuted, _loops,
        _playOnWake)
};

}  // namespace stage
