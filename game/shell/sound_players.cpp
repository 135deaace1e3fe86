// Components that let templates play music and sounds without any code.
#include "framework/core/base_engine_behaviour.h"
#include "framework/engine.h"
#include "framework/ui/sound_service.h"
#include "stage/core/describe.h"

namespace Engine {

// Plays music by clip name at up to four moments in the life of its object: waking, enabling,
// disabling and destruction. Each moment has its own pair of settings, a function and a clip name,
// which its handler passes to Play.
class MusicPlayer final : public BaseEngineBehaviour {
public:
    enum class PlayMusicFunctions { DontPlay, PlayMusicClip };

    void PlayMusicClip(const std::string& clipName) {
        // Stays silent if there is no sound service or the name is empty, so a half-filled
        // template does no harm here.
        if (const auto sounds = GetSoundService(); sounds && !clipName.empty()) sounds->LoadAndPlayMusic(clipName);
    }

private:
    void OnWake() override { Play(_playOnAwake, _onAwakeClipName); }
    void OnEnable() override { Play(_playOnEnable, _OnEnableClipName); }
    void OnDisable() override { Play(_playOnDisable, _OnDisableClipName); }
    void OnBaseMonoDestroy() override { Play(_playOnDestroy, _OnDestroyClipName); }
    void Play(PlayMusicFunctions function, const std::string& clipName) {
        if (function == PlayMusicFunctions::PlayMusicClip) PlayMusicClip(clipName);
    }

    // The empty braces give the first value, DontPlay, so each moment is silent until it is
    // configured.
    PlayMusicFunctions _playOnAwake{}, _playOnEnable{}, _playOnDisable{}, _playOnDestroy{};
    std::string _onAwakeClipName, _OnEnableClipName, _OnDisableClipName, _OnDestroyClipName;

    // Members are described under their own names, so renaming a field also changes the name by
    // which it is found.
    STAGE_DESCRIBE(MusicPlayer, (BaseEngineBehaviour), PlayMusicClip, _playOnAwake, _onAwakeClipName, _playOnEnable,
        _OnEnableClipName, _playOnDisable, _OnDisableClipName, _playOnDestroy, _OnDestroyClipName)
    BOOST_DESCRIBE_NESTED_ENUM(PlayMusicFunctions, DontPlay, PlayMusicClip)
};
STAGE_REGISTER(MusicPlayer);

class SoundPlayer final : public BaseEngineBehaviour {
public:
    // Plays the clip with this index in `_clipNames`. Plays `_audioClip` instead if there are no names, or if
    // `_useClipNames` is false.
    void PlaySound(int index) {
        const auto sounds = GetSoundService();
        if (!sounds) return;
        // The index and the list play no part in this case, even if the index is out of range.
        if (!_useClipNames || _clipNames.empty()) return sounds->PlaySoundClip(_audioClip, {}, _delay);
        // With three names, indices 0 to 2 play a clip, while -1 and 3 are ignored.
        if (index >= 0 && index < static_cast<int>(_clipNames.size()))
            sounds->LoadAndPlaySound(_clipNames[static_cast<std::size_t>(index)], _delay);
    }

private:
    void OnWake() override {
        // If both flags are set, leave the sound to OnEnable, or it would start twice when the
        // object appears.
        if (_playOnAwake && !_playOnEnable) PlaySound(0);
    }
    void OnEnable() override {
        if (_playOnEnable) PlaySound(0);
    }

    bool _playOnAwake = false, _playOnEnable = false;
    // Seconds.
    float _delay = 0;
    std::shared_ptr<const stage::AudioClip> _audioClip;
    // False by default, so filling `_clipNames` alone has no effect.
    bool _useClipNames = false;
    std::vector<std::string> _clipNames;

    STAGE_DESCRIBE(SoundPlayer, (BaseEngineBehaviour), PlaySound, _playOnAwake, _playOnEnable, _delay, _audioClip,
        _useClipNames, _clipNames)
};
STAGE_REGISTER(SoundPlayer);

}  // namespace Engine
