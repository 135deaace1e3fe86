// Everything the player hears, on three channels: music that fades from one piece to the next, effects that overlap,
// and one voice.
//
//     GetSoundService()->LoadAndPlaySound("sfx_Game_daub_correct");
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "framework/core/base_service.h"
#include "framework/core/timer_service.h"
#include "stage/sound/audio_clip.h"

namespace stage {
class AudioSource;
}

namespace Foundation {

class SoundConfig final : public BaseCommonServiceConfig {
public:
    std::shared_ptr<const stage::AudioClip> DefaultButtonClickSound;
    float SfxVolume = 1;
    // An effect isn't started again within this many seconds.
    float SfxAvoidDuplicationTime = 0.001f;
    float VoiceVolume = 1;
    float MusicVolume = 1;
    float MusicVolumeLowered = 0.4f;
    float MusicFadeInDuration = 2;
    float MusicFadeOutDuration = 0.5f;
    STAGE_DESCRIBE(SoundConfig, (BaseCommonServiceConfig), DefaultButtonClickSound, SfxVolume, SfxAvoidDuplicationTime,
        VoiceVolume, MusicVolume, MusicVolumeLowered, MusicFadeInDuration, MusicFadeOutDuration)
};

// How one effect is played.
struct SoundSettings {
    int Priority = 128;
    float Volume = 1;
    float Pitch = 1;
    STAGE_DESCRIBE(SoundSettings, (), Priority, Volume, Pitch)
};

// What the player has switched on, and which voice they have chosen.
struct AudioSwitchSettings {
    bool IsMusicOn = true;
    bool IsSoundOn = true;
    bool IsVoiceOn = true;
    bool IsVoiceMale = true;
};

class SoundService final : public BaseService<SoundConfig> {
public:
    using Clip = std::shared_ptr<const stage::AudioClip>;

    // Loads all sounds whose path begins with this, such as "sounds/round" or "voices/male", so that they can play
    // immediately. Other sounds start a few frames late the first time.
    void Prepare(const std::string& beginning);
    // Plays an effect. Without `overlap`, it isn't started again while it is still playing.
    void LoadAndPlaySound(
        const std::string& soundName, float delay = 0, bool overlap = true, SoundSettings settings = {});
    void PlaySoundClip(const Clip& clip, SoundSettings settings = {}, float delay = 0, bool overlap = true);
    const Clip& DefaultButtonClickSound() const { return GetConfig().DefaultButtonClickSound; }

    // Fades from the current piece to this one. If this piece is already playing, it continues and isn't restarted.
    void LoadAndPlayMusic(const std::string& musicClipName);
    void PlayMusic(const Clip& musicClip);
    // Returns the name of the music that is playing, or of the piece that will replace it. Empty if there is none.
    std::string GetCurrentMusicClip() const;
    // Plays music at a lower volume until this is called again with false.
    void SetLoweredMusicMode(bool isEnabled, float fadeDuration = 0);
    // Mutes the music as long as one of these subscriptions is kept: Keep(sounds->MuteMusic()).
    [[nodiscard]] stage::Subscription MuteMusic();

    // Plays a clip such as "_voice_bingo" in the voice that the player has chosen, and lowers the music in the
    // meantime. A clip that is playing isn't interrupted. If several are requested while it plays, only the last of
    // them is played.
    void LoadAndPlayVoice(const std::string& voiceClipName);

    // These functions change and store the player's settings.
    void SetMusicEnabled(bool isEnabled);
    void SetSoundEnabled(bool isEnabled);
    void SetVoiceEnabled(bool isEnabled);
    void SetVoiceGender(bool isMale);
    void ChangeMusicVolume(float volume, float fadeTime = 0);
    void ChangeSfxVolume(float volume);
    void ChangeVoiceVolume(float volume);

    AudioSwitchSettings GetAudioSwitchSettings() const;
    float MusicUserModifier() const { return _musicUserModifier; }
    float SfxUserModifier() const { return _sfxUserModifier; }
    float VoiceUserModifier() const { return _voiceUserModifier; }

private:
    void Initialize() override;
    void DisposeOwned() override;

    void LoadSoundClip(const std::string& name, bool canCache, std::function<void(const Clip&)> complete);
    // Calls `action` immediately or after the delay, but not if the service has been disposed by then.
    void After(double delay, std::function<void()> action);
    void PlayEffect(const Clip& clip, const SoundSettings& settings, bool overlap);
    void Speak(const Clip& clip);
    void SwitchMusic(const Clip& clip);
    void KeepMusic();
    void StartMusic(const Clip& clip);
    void FadeMusic(float volume, float duration);
    float MusicLevel() const;
    // Mutes the channels that are switched off.
    void ApplySwitches();
    void StoreSwitch(const char* key, bool isOn);

    stage::Ref<stage::Object> _holder;
    stage::Ref<stage::AudioSource> _musicSource, _voiceSource;
    // Sources that have finished playing are reused.
    std::vector<stage::Ref<stage::AudioSource>> _soundSources;
    // Effects and voices. Music isn't kept here.
    std::map<std::string, Clip> _cachedSounds;
    std::map<std::string, double> _lastStarted;
    TimerPtr _nextVoiceTimer, _voiceEndTimer, _musicSwitchTimer;
    // The piece of music that was requested last. It may still be loading.
    std::string _wantedMusic;
    // The music is muted as long as this event has subscribers.
    stage::Event<> _musicMuters;
    bool _isMusicMuted = false;
    bool _isMusicLowered = false;
    float _musicUserModifier = 1, _sfxUserModifier = 1, _voiceUserModifier = 1;
};

}  // namespace Foundation
