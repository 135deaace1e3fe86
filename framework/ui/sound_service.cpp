/*
 * Plays effects, music and voices, each with its own switch and user volume in the preferences.
 * Effects share a growing set of sources, while music and voice have one source each, so a new
 * piece fades the old one out first and a new voice waits for the current one to end. Clips are
 * loaded by name, and what was requested may be outdated when they arrive, which is why
 * `_wantedMusic` is compared again after loading. The timers also serve as state: a music switch
 * is under way while `_musicSwitchTimer` is set, and a voice lowers the music while
 * `_voiceEndTimer` is set.
 */
#include "framework/ui/sound_service.h"

#include "framework/assets/asset_bundles_service.h"
#include "framework/assets/asset_paths.h"
#include "framework/core/mono_service.h"
#include "framework/logs/debugger.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/motion/tween.h"
#include "stage/sound/audio_source.h"
#include "stage/sound/speaker.h"
#include "stage/system/preferences.h"

namespace Foundation {

STAGE_REGISTER(SoundConfig);

namespace {

constexpr const char *MusicKey = "MusicEnabled", *SoundKey = "SoundEnabled", *VoiceKey = "VoiceEnabled",
                     *GenderKey = "VoiceMale";
constexpr const char *MusicVolumeKey = "musicUserVolume", *SfxVolumeKey = "sfxUserVolume",
                     *VoiceVolumeKey = "voiceUserVolume";

stage::Preferences& Stored() { return stage::Get<stage::Preferences>(); }
// A switch that was never stored counts as on.
bool IsStoredOn(const char* key) { return Stored().GetInt(key, 1) == 1; }

constexpr double SecondsBetweenPrepared = 1.0 / 60;

std::string ClipName(const stage::Ref<stage::AudioSource>& source) {
    return source && source->Clip() ? source->Clip()->Name() : std::string();
}

}  // namespace

void SoundService::Initialize() {
    _musicUserModifier = Stored().GetFloat(MusicVolumeKey, 1);
    _sfxUserModifier = Stored().GetFloat(SfxVolumeKey, 1);
    _voiceUserModifier = Stored().GetFloat(VoiceVolumeKey, 1);

    stage::Object& holder = stage::Object::Create("SoundService", nullptr, stage::Object::Shape::Plain);
    holder.SetPersistent(true);
    _holder = &holder;
    _voiceSource = &holder.Add<stage::AudioSource>();
    _voiceSource->SetVolume(_voiceUserModifier * GetConfig().VoiceVolume);
    _musicSource = &holder.Add<stage::AudioSource>();
    _musicSource->SetLoops(true);
    ApplySwitches();
    if (const Clip& click = DefaultButtonClickSound()) stage::AudioClip::WithSamples(click, [](const auto&) {});
    if (const auto mono = GetMonoService())
        Keep(mono->OnUpdate.Subscribe([this](double) {
            // Nothing reports that a subscription from MuteMusic has ended, so it is checked on
            // every update. Music is muted at once, but comes back with the next update.
            if (_isMusicMuted != _musicMuters.HasSubscribers()) ApplySwitches();
        }));
}

void SoundService::DisposeOwned() {
    if (_nextVoiceTimer) _nextVoiceTimer->StopTimer();
    if (_musicSwitchTimer) _musicSwitchTimer->StopTimer();
    if (_voiceEndTimer) _voiceEndTimer->StopTimer();
    _cachedSounds.clear();
    if (_holder) _holder->Destroy();
    BaseService::DisposeOwned();
}

// Calls `complete` immediately if the clip is cached, otherwise after loading. If the clip can't
// be loaded, `complete` isn't called at all.
void SoundService::LoadSoundClip(const std::string& name, bool canCache, std::function<void(const Clip&)> complete) {
    Debugger::Assert("empty sound name not supported", !name.empty());
    if (const auto cached = _cachedSounds.find(name); cached != _cachedSounds.end()) return complete(cached->second);
    const auto assets = GetAssetBundlesService();
    if (!assets) return;
    assets->LoadAsset<stage::AudioClip>(
        name, WhileAlive([this, name, canCache, complete = std::move(complete)](const auto& clip) {
            if (!clip.SharedData()) {
                // The requested music is missing, so the current piece continues.
                if (_wantedMusic == name) _wantedMusic = ClipName(_musicSource);
                return Debugger::Log("Could not load sound: " + name);
            }
            // If the same name was requested twice before the first load finished, the clip that
            // arrived first stays in the cache.
            if (canCache) _cachedSounds.emplace(name, clip.SharedData());
            complete(clip.SharedData());
        }));
}

void SoundService::Prepare(const std::string& beginning) {
    const AudioSwitchSettings switches = GetAudioSwitchSettings();
    if (!(switches.IsSoundOn || switches.IsVoiceOn) || !stage::Get<stage::Speaker>().HasDevice()) return;
    const auto& paths = stage::Get<AssetPaths>().All();
    double delay = 0;
    // The paths are sorted, so those with this beginning are neighbours: start at the first and
    // stop at the first that differs.
    for (auto path = paths.lower_bound(beginning); path != paths.end() && path->first.starts_with(beginning); ++path) {
        // Clips are requested by the last part of their path: "a/b/open" becomes "open". A path
        // without a slash is used whole, since `npos + 1` is 0.
        After(delay, [this, name = path->first.substr(path->first.rfind('/') + 1)] {
            LoadSoundClip(
                name, true, [](const Clip& clip) { stage::AudioClip::WithSamples(clip, [](const auto&) {}); });
        });
        // Load the sounds one after another: dozens at the same time would delay the images that are needed now.
        delay += SecondsBetweenPrepared;
    }
}

// Runs the action within this call if there is no delay, otherwise from a timer.
void SoundService::After(double delay, std::function<void()> action) {
    // Do nothing if the service is disabled: it has no `_holder` and no access to timers.
    if (IsDisposed() || !_holder) return;
    if (delay <= 0) return action();
    GetTimerService()->StartTimer(delay, WhileAlive(std::move(action)));
}

void SoundService::LoadAndPlaySound(const std::string& soundName, float delay, bool overlap, SoundSettings settings) {
    After(delay, [this, soundName, overlap, settings] {
        // Checked when the delay is over, so that a sound switched off in the meantime isn't
        // loaded. PlayEffect checks again, because loading takes time too.
        if (!GetAudioSwitchSettings().IsSoundOn) return;
        LoadSoundClip(
            soundName, true, [this, settings, overlap](const Clip& clip) { PlayEffect(clip, settings, overlap); });
    });
}

void SoundService::PlaySoundClip(const Clip& clip, SoundSettings settings, float delay, bool overlap) {
    if (clip) After(delay, [this, clip, settings, overlap] { PlayEffect(clip, settings, overlap); });
}

// Starts an effect unless the same clip, recognized by its name, was started too recently.
void SoundService::PlayEffect(const Clip& clip, const SoundSettings& settings, bool overlap) {
    if (!GetAudioSwitchSettings().IsSoundOn || !_holder) return;
    const double now = stage::Get<stage::Clock>().Time();
    const auto last = _lastStarted.find(clip->Name());
    if (last != _lastStarted.end()) {
        const double since = now - last->second;
        // Without `overlap`, a clip of 2 seconds can start again 2 seconds after its last start.
        // With it, only the short `SfxAvoidDuplicationTime` has to pass, which keeps several equal
        // requests at one moment from adding up to one loud sound.
        if (since < GetConfig().SfxAvoidDuplicationTime || (!overlap && since < clip->Length())) return;
    }
    // Only real starts are recorded. If refused requests counted as well, a steady stream of them
    // would keep the clip silent.
    _lastStarted[clip->Name()] = now;

    auto free = std::find_if(_soundSources.begin(), _soundSources.end(), [](const auto& s) { return !s->IsPlaying(); });
    // Sources are reused as soon as they are silent, so there are only as many as effects have
    // played at the same time.
    if (free == _soundSources.end()) free = _soundSources.emplace(free, &_holder->Add<stage::AudioSource>());
    stage::AudioSource& source = **free;
    // The volume is fixed at the start: ChangeSfxVolume affects effects that start later, not
    // those already playing.
    source.SetVolume(_sfxUserModifier * settings.Volume * GetConfig().SfxVolume);
    source.SetPitch(settings.Pitch);
    source.SetPriority(settings.Priority);
    source.SetClip(clip);
    source.Play();
}

void SoundService::LoadAndPlayMusic(const std::string& musicClipName) {
    if (IsDisposed() || musicClipName.empty() || !_musicSource) return;
    _wantedMusic = musicClipName;
    // The source keeps the old piece while it fades out, so a request for that piece cancels the
    // switch instead of starting it from the beginning.
    if (ClipName(_musicSource) == musicClipName) return KeepMusic();
    LoadSoundClip(musicClipName, false, [this, musicClipName](const Clip& clip) {
        // Another piece may have been requested in the meantime, for example because a popup has closed.
        if (_wantedMusic == musicClipName) SwitchMusic(clip);
    });
}

void SoundService::PlayMusic(const Clip& musicClip) {
    if (IsDisposed() || !musicClip || !_musicSource) return;
    _wantedMusic = musicClip->Name();
    SwitchMusic(musicClip);
}

// Returns the piece that was requested last, which may still be loading or waiting for the old one
// to fade out.
std::string SoundService::GetCurrentMusicClip() const { return _wantedMusic; }

// Starts the clip at once if there was no music yet, otherwise when the current piece has faded
// out.
void SoundService::SwitchMusic(const Clip& clip) {
    if (_musicSource->Clip() == clip) return KeepMusic();
    // Without this, the piece of an earlier request would still start when its timer ends.
    if (_musicSwitchTimer) _musicSwitchTimer->StopTimer();
    if (!_musicSource->Clip()) return StartMusic(clip);
    FadeMusic(0, GetConfig().MusicFadeOutDuration);
    _musicSwitchTimer =
        GetTimerService()->StartTimer(GetConfig().MusicFadeOutDuration, WhileAlive([this, clip] { StartMusic(clip); }));
}

// Continues the current piece, even if it was already fading out for another one.
void SoundService::KeepMusic() {
    if (!_musicSwitchTimer) return;
    // The member is cleared too, because a set timer tells SetLoweredMusicMode that a switch is
    // under way.
    std::exchange(_musicSwitchTimer, nullptr)->StopTimer();
    FadeMusic(MusicLevel(), GetConfig().MusicFadeInDuration);
}

void SoundService::StartMusic(const Clip& clip) {
    // The switch is over from here on, so changes of the volume may fade the music again.
    _musicSwitchTimer.reset();
    _musicSource->SetClip(clip);
    // Begin silent, or the piece would be heard at the old volume before the fade begins.
    _musicSource->SetVolume(0);
    _musicSource->Play();
    FadeMusic(MusicLevel(), GetConfig().MusicFadeInDuration);
}

void SoundService::FadeMusic(float volume, float duration) {
    // An older fade would go on setting the volume and work against the new one.
    stage::Tween::KillAll(_musicSource);
    if (duration <= 0) return _musicSource->SetVolume(volume);
    stage::Tween::Property<&stage::AudioSource::Volume, &stage::AudioSource::SetVolume>(_musicSource, volume, duration)
        .SetEase(stage::Ease::Linear);
}

// The volume that music should have now. It is lowered on request or while a voice speaks; with
// `MusicVolume` 0.8 and a user volume of 0.5, the normal level is 0.4.
float SoundService::MusicLevel() const {
    const bool isLowered = _isMusicLowered || _voiceEndTimer;
    return (isLowered ? GetConfig().MusicVolumeLowered : GetConfig().MusicVolume) * _musicUserModifier;
}

void SoundService::SetLoweredMusicMode(bool isEnabled, float fadeDuration) {
    _isMusicLowered = isEnabled;
    // Don't fade while one piece replaces another: the new piece fades in to the new volume.
    if (_musicSource && !_musicSwitchTimer) FadeMusic(MusicLevel(), fadeDuration);
}

// The music stays muted as long as at least one returned subscription is held. The subscribed
// function does nothing: only the number of holders matters.
stage::Subscription SoundService::MuteMusic() {
    auto muter = _musicMuters.Subscribe([] {});
    ApplySwitches();
    return muter;
}

void SoundService::LoadAndPlayVoice(const std::string& voiceClipName) {
    const AudioSwitchSettings switches = GetAudioSwitchSettings();
    if (IsDisposed() || !switches.IsVoiceOn) return;
    // Each voice exists as two clips, and the prefix selects one: "Hello" is loaded as "maleHello"
    // or "femaleHello".
    LoadSoundClip(
        (switches.IsVoiceMale ? "male" : "female") + voiceClipName, true, [this](const Clip& clip) { Speak(clip); });
}

// Lets the current voice finish. Only one voice can wait: a newer one takes the place of the one
// that was waiting.
void SoundService::Speak(const Clip& clip) {
    if (!_voiceSource) return;
    if (_nextVoiceTimer) _nextVoiceTimer->StopTimer();
    _nextVoiceTimer.reset();
    const auto speak = [this, clip] {
        _voiceSource->SetClip(clip);
        _voiceSource->Play();
        // If the timer of the previous voice is still running, it would raise the music again in
        // the middle of this one.
        if (_voiceEndTimer) _voiceEndTimer->StopTimer();
        const auto end = [this] {
            // Cleared before the fade, because MusicLevel takes a set timer for a voice that is
            // speaking.
            _voiceEndTimer.reset();
            SetLoweredMusicMode(_isMusicLowered, 0.4f);
        };
        // The timer has to be set before the next line for the same reason: only then does the
        // fade go to the lowered volume. Passing `_isMusicLowered` unchanged keeps a lowering that
        // was requested separately.
        _voiceEndTimer = GetTimerService()->StartTimer(clip->Length(), WhileAlive(end));
        SetLoweredMusicMode(_isMusicLowered, 0.1f);
    };
    if (!_voiceSource->IsPlaying()) return speak();
    // Wait for the rest of the current voice: at second 3 of a clip of 5 seconds, this is 2
    // seconds.
    _nextVoiceTimer =
        GetTimerService()->StartTimer(_voiceSource->Clip()->Length() - _voiceSource->Position(), WhileAlive(speak));
}

AudioSwitchSettings SoundService::GetAudioSwitchSettings() const {
    return {IsStoredOn(MusicKey), IsStoredOn(SoundKey), IsStoredOn(VoiceKey), IsStoredOn(GenderKey)};
}

// Brings the sources in line with the stored switches. They are muted and not stopped, so music
// that is switched on again continues with the same piece.
void SoundService::ApplySwitches() {
    const AudioSwitchSettings switches = GetAudioSwitchSettings();
    // Remembers which state was applied, for the comparison on every update.
    _isMusicMuted = _musicMuters.HasSubscribers();
    if (_musicSource) _musicSource->SetMuted(!switches.IsMusicOn || _isMusicMuted);
    if (_voiceSource) _voiceSource->SetMuted(!switches.IsVoiceOn);
    for (const auto& source : _soundSources) source->SetMuted(!switches.IsSoundOn);
}

void SoundService::StoreSwitch(const char* key, bool isOn) {
    Stored().SetInt(key, isOn ? 1 : 0);
    Stored().Save();
    ApplySwitches();
}

void SoundService::SetMusicEnabled(bool isEnabled) { StoreSwitch(MusicKey, isEnabled); }
void SoundService::SetSoundEnabled(bool isEnabled) { StoreSwitch(SoundKey, isEnabled); }
void SoundService::SetVoiceEnabled(bool isEnabled) { StoreSwitch(VoiceKey, isEnabled); }
// Has no effect on a voice that is already loaded or speaking. The next LoadAndPlayVoice reads it.
void SoundService::SetVoiceGender(bool isMale) { StoreSwitch(GenderKey, isMale); }

void SoundService::ChangeMusicVolume(float volume, float fadeTime) {
    _musicUserModifier = volume;
    Stored().SetFloat(MusicVolumeKey, volume);
    // MusicLevel already includes the new value, so the music fades to it from its present volume.
    if (_musicSource) FadeMusic(MusicLevel(), fadeTime);
}

void SoundService::ChangeSfxVolume(float volume) {
    _sfxUserModifier = volume;
    Stored().SetFloat(SfxVolumeKey, volume);
}

void SoundService::ChangeVoiceVolume(float volume) {
    _voiceUserModifier = volume;
    Stored().SetFloat(VoiceVolumeKey, volume);
    // Unlike effects, voices don't set their volume when they start, so it has to be set on the
    // source here.
    if (_voiceSource) _voiceSource->SetVolume(volume * GetConfig().VoiceVolume);
}

}  // namespace Foundation
