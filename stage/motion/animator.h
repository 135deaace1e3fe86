// A state machine that animates an object. When code sets a trigger or a bool, the object switches to the state that
// reacts to it:
//
//     { "Layers": [{ "States": [
//         { "Name": "Idle" },
//         { "Name": "In", "Clip": "popup/in" },
//         { "Name": "Open", "Clip": "door/open", "On": ["Open", "!Closed"] }
//     ] }] }
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "stage/core/event.h"
#include "stage/motion/animations.h"
#include "stage/motion/clip.h"

namespace stage {

// The hash of a name, which identifies a state, trigger or bool. Code that often uses a name keeps its key in a
// constant.
class AnimatorKey {
public:
    constexpr AnimatorKey(std::string_view name) : _hash(Hash(name)) {}
    constexpr AnimatorKey(const char* name) : _hash(Hash(name)) {}
    AnimatorKey(const std::string& name) : _hash(Hash(name)) {}
    constexpr AnimatorKey(std::int32_t hash) : _hash(hash) {}

    constexpr std::int32_t Hash() const { return _hash; }
    static constexpr std::int32_t Hash(std::string_view name) {
        std::uint32_t hash = 2166136261;
        for (const char c : name) hash = (hash ^ static_cast<unsigned char>(c)) * 16777619;
        return static_cast<std::int32_t>(hash);
    }
    constexpr bool operator==(const AnimatorKey&) const = default;

private:
    std::int32_t _hash;
};

struct AnimatorState {
    std::string Name;
    std::shared_ptr<const AnimationClip> Clip;
    float Speed = 1;
    // The triggers and bools that lead to this state. "!name" means that the bool has to be set to false. If the list
    // is empty, the trigger or bool with the name of the state leads to it.
    std::vector<std::string> On;

    // The length in seconds if the speed of the animator is 1.
    float Length() const { return Clip && Speed != 0 ? Clip->Length / std::abs(Speed) : 0; }
    bool ReactsTo(AnimatorKey trigger) const;
    bool ReactsTo(AnimatorKey name, bool value) const;

    STAGE_DESCRIBE(AnimatorState, (), Name, Clip, Speed, On)
};

struct AnimatorLayer {
    // The layer starts in the first state.
    std::vector<AnimatorState> States;

    STAGE_DESCRIBE(AnimatorLayer, (), States)
};

class AnimatorController final : public Asset {
public:
    std::vector<AnimatorLayer> Layers;

    // Whether any clip of the controller calls this function. Check this before you wait for the call.
    bool HasEvent(std::string_view call) const;

private:
    STAGE_DESCRIBE(AnimatorController, (Asset), Layers)
};

struct AnimatorStateInfo {
    std::string_view Name;
    int Layer = 0;
    // The length in seconds if the speed of the animator is 1.
    float Length = 0;
    // How far the state has played: 0 is its beginning, 1 its end. Continues beyond 1 if the state loops. Always 1
    // without a clip.
    float NormalizedTime = 1;
    bool Loops = false;
};

// A component that animates its object with the states of a controller. If the object is deactivated and activated
// again, each layer restarts in its first state.
class Animator final : public AnimatedComponent {
public:
    // Raised when a state begins, including the first ones when the animator starts.
    Event<const AnimatorStateInfo&> OnStateEntered;

    const std::shared_ptr<const AnimatorController>& Controller() const { return _controller; }
    void SetController(std::shared_ptr<const AnimatorController> controller);

    // Selects the state that reacts to this name, if there is one. The layer enters that state the next time that
    // animations are updated. Until then, the layer is in transition, and still in its old state.
    void SetTrigger(AnimatorKey name);
    void SetBool(AnimatorKey name, bool value);
    // Enters a state immediately, at a fraction of its length: 1 shows its end.
    void Play(AnimatorKey state, float normalizedTime = 0, int layer = 0);

    float Speed() const { return _speed; }
    void SetSpeed(float speed) { _speed = speed; }

    int LayerCount() const;
    AnimatorStateInfo CurrentState(int layer = 0) const;
    bool IsInTransition(int layer = 0) const;

    // Sets a trigger by its name, for wired events.
    void FireTrigger(const std::string& name) { SetTrigger(name); }

    void OnEnable() override;
    void OnDisable() override;
    void Step(float seconds) override;

private:
    struct Layer {
        const AnimatorState* state = nullptr;
        ClipRun run;
        // The state that the layer will enter the next time that animations are updated. Null if it stays in its state.
        const AnimatorState* next = nullptr;
    };

    template <class ReactsTo>
    void ChooseNext(bool mayRestart, ReactsTo reactsTo);
    void Reset();
    void Enter(Layer& layer, const AnimatorState& state, float normalizedTime);
    void Report(int layer);

    std::shared_ptr<const AnimatorController> _controller;
    float _speed = 1;
    // The current state of each layer. Empty until the animator starts or plays a state.
    std::vector<Layer> _layers;
    std::uint32_t _activity = 0;

    STAGE_DESCRIBE(Animator, (AnimatedComponent), FireTrigger, SetSpeed, _controller, _speed)
};

STAGE_COMPILED_ONCE(Animator);

}  // namespace stage
