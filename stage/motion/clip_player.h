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

// A clip of a ClipPlayer. It plays from its beginning, unless SetTime is called before it starts.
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
    // How far the clip has played: 0 is its beginning, 1 its end. Continues beyond 1 if the clip loops.
    float NormalizedTime() const { return _run.NormalizedTime(); }
    void SetNormalizedTime(float part) { _run.SetTime(part * Length()); }

private:
    friend class ClipPlayer;

    // Stops the clip and sets its time to 0. The object keeps its current look.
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
    // The clip that Play plays if no name is given.
    const std::shared_ptr<const AnimationClip>& Clip() const { return _clip; }
    void SetClip(std::shared_ptr<const AnimationClip> clip);

    // Adds a clip, which replaces one of the same name. By default, the name is the last part of the asset's name:
    // "alert" for "square/alert".
    void AddClip(std::shared_ptr<const AnimationClip> clip, std::string name = {});
    void RemoveClip(std::string_view name);
    void RemoveAllClips();

    // Plays a clip and stops all others. The clip starts at its beginning, or at the time that was set for it. If the
    // clip is already playing, it isn't restarted. Returns false if there is no such clip.
    bool Play();
    bool Play(std::string_view name);
    void Stop();
    bool IsPlaying() const;
    bool IsPlaying(std::string_view name) const;
    // Updates the object now, without waiting for the next frame. Uses the clip that is playing or, if there is none,
    // the one that Clip() returns.
    void Sample();

    // All clips, in the order in which they were added. Don't keep references to them: they are invalid after clips are
    // added or removed.
    std::vector<ClipState>& States() { return _states; }
    ClipState* State(std::string_view name);

    // Plays a clip by its name, for wired events.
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
