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
    // An effect that is asked for twice within this many seconds sounds once.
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

// The player's own choice.
struct AudioSwitchSettings {
    bool IsMusicOn = true;
    bool IsSoundOn = true;
    bool IsVoiceOn = true;
    bool IsVoiceMale = true;
};

class SoundService final : public BaseService<SoundConfig> {
public:
    using Clip = std::shared_ptr<const stage::AudioClip>;

    // What begins so is ready before anybody asks for it: "sounds/round", "voices/male". All else comes a few frames
    // late the first time.
    void Prepare(const std::string& beginning);
    // Without overlap, an effect that still sounds is not started again.
    void LoadAndPlaySound(
        const std::string& soundName, float delay = 0, bool overlap = true, SoundSettings settings = {});
    void PlaySoundClip(const Clip& clip, SoundSettings settings = {}, float delay = 0, bool overlap = true);
    const Clip& DefaultButtonClickSound() const { return GetConfig().DefaultButtonClickSound; }

    // Fades over from the piece that plays. The same one just goes on.
    void LoadAndPlayMusic(const std::string& musicClipName);
    void PlayMusic(const Clip& musicClip);
    // Empty when there is none.
    std::string GetCurrentMusicClip() const;
    // Quieter, until it is switched off again.
    void SetLoweredMusicMode(bool isEnabled, float fadeDuration = 0);
    // Silent while at least one holder is alive: Keep(sounds->MuteMusic()).
    [[nodiscard]] stage::Subscription MuteMusic();

    // "_voice_bingo", in the voice that the player chose, over music that is quieter meanwhile. One that speaks is not
    // interrupted; of those that wait, the last one is heard.
    void LoadAndPlayVoice(const std::string& voiceClipName);

    // They last beyond this run.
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
    // Now, or after the delay; never once the service has ended.
    void After(double delay, std::function<void()> action);
    void PlayEffect(const Clip& clip, const SoundSettings& settings, bool overlap);
    void Speak(const Clip& clip);
    void SwitchMusic(const Clip& clip);
    void KeepMusic();
    void StartMusic(const Clip& clip);
    void FadeMusic(float volume, float duration);
    float MusicLevel() const;
    // Mutes what is switched off.
    void ApplySwitches();
    void StoreSwitch(const char* key, bool isOn);

    stage::Ref<stage::Object> _holder;
    stage::Ref<stage::AudioSource> _musicSource, _voiceSource;
    // Those that play nothing are used again.
    std::vector<stage::Ref<stage::AudioSource>> _soundSources;
    // Effects and voices. Music is made anew while it plays.
    std::map<std::string, Clip> _cachedSounds;
    std::map<std::string, double> _lastStarted;
    TimerPtr _nextVoiceTimer, _voiceEndTimer, _musicSwitchTimer;
    // The last piece asked for. It may still be loading.
    std::string _wantedMusic;
    // Whoever listens mutes the music.
    stage::Event<> _musicMuters;
    bool _isMusicMuted = false;
    bool _isMusicLowered = false;
    float _musicUserModifier = 1, _sfxUserModifier = 1, _voiceUserModifier = 1;
};

}  // namespace Foundation
