// Plays single clips on its object, by name.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "stage/motion/animations.h"
#include "stage/motion/clip.h"

namespace stage {

// One clip of a player. Its time stays where it is put until the clip is played from there.
class ClipState {
public:
    ClipState(std::string name, std::shared_ptr<const AnimationClip> clip, Object& object)
        : _name(std::move(name)), _run(std::move(clip), object) {}

    const std::string& Name() const { return _name; }
    const std::shared_ptr<const AnimationClip>& Clip() const { return _run.Clip(); }
    float Length() const { return _run.Length(); }
    bool IsPlaying() const { return _isPlaying; }

    float Speed() const { return _speed; }
    void SetSpeed(float speed) { _speed = speed; }
    float Time() const { return _run.Time(); }
    void SetTime(float time) { _run.SetTime(time); }
    // 1 is the end.
    float NormalizedTime() const { return _run.NormalizedTime(); }
    void SetNormalizedTime(float part) { _run.SetTime(part * Length()); }

private:
    friend class ClipPlayer;

    // Back to its beginning.
    void Stop() {
        if (std::exchange(_isPlaying, false)) _run.SetTime(0);
    }

    std::string _name;
    ClipRun _run;
    float _speed = 1;
    bool _isPlaying = false;
};

class ClipPlayer final : public AnimatedComponent {
public:
    // The clip that is played when none is named.
    const std::shared_ptr<const AnimationClip>& Clip() const { return _clip; }
    void SetClip(std::shared_ptr<const AnimationClip> clip);

    // Replaces a clip of the same name. Without a name it takes the asset's.
    void AddClip(std::shared_ptr<const AnimationClip> clip, std::string name = {});
    void RemoveClip(std::string_view name);
    void RemoveAllClips();

    // Stops the others. Goes on where the clip stands: at its beginning, unless somebody put it elsewhere.
    // False when there is no such clip.
    bool Play();
    bool Play(std::string_view name);
    void Stop();
    bool IsPlaying() const;
    bool IsPlaying(std::string_view name) const;
    // Shows the pose of what is playing, or else of the chosen clip, without waiting for the next step.
    void Sample();

    // In the order in which they were added. Adding and removing clips ends what was taken from here.
    std::vector<ClipState>& States() { return _states; }
    ClipState* State(std::string_view name);

    // For wired events.
    void PlayClip(const std::string& name) { Play(name); }

    void OnWake() override;
    void Step(float seconds) override;

private:
    bool Play(ClipState* chosen);
    ClipState* Chosen();

    std::shared_ptr<const AnimationClip> _clip;
    std::vector<std::shared_ptr<const AnimationClip>> _clips;
    bool _playsAtStart = false;
    std::vector<ClipState> _states;

    STAGE_DESCRIBE(ClipPlayer, (AnimatedComponent), PlayClip, Stop, _clip, _clips, _playsAtStart)
};

STAGE_COMPILED_ONCE(ClipPlayer);

}  // namespace stage
