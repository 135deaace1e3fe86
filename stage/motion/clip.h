// Animation clips. A clip animates an object and the objects below it, and can call functions at certain times.
//
//     {
//         "Length": 0.5,
//         "Tracks": [
//             { "Path": "Panel", "Property": "scale", "Keys": [[0, [0, 0]], [0.35, [1, 1], "OutBack"]] },
//             { "Path": "Panel/Glow", "Property": "active", "Keys": [[0, false], [0.35, true]] }
//         ],
//         "Events": [{ "Time": 0.35, "Call": "ShowReward", "Argument": 3 }]
//     }
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "stage/assets/asset.h"
#include "stage/motion/animated_property.h"
#include "stage/motion/ease.h"

namespace stage {

struct ClipKey {
    float time = 0;
    // How the value changes between the previous key and this one.
    Ease ease = Ease::Linear;
    // The value in the property's type and, if it can be blended, as numbers.
    std::shared_ptr<void> value;
    AnimatedProperty::Numbers numbers{};
};

struct ClipTrack {
    // The path below the animated object. Empty for the object itself.
    std::string Path;
    const AnimatedProperty* Property = nullptr;
    // Sorted by time.
    std::vector<ClipKey> Keys;

    void Show(const AnimatedProperty::Place& place, float time) const;
};

template <>
struct ValueTraits<ClipTrack> {
    static constexpr ValueKind Kind = ValueKind::Record;
    static void Read(const Json& json, ClipTrack& track, ReadContext& context);
    static void Write(Json& json, const ClipTrack& track);
};

// A function that the clip calls on the object's components, with one argument or none.
struct ClipEvent {
    float Time = 0;
    std::string Call;
    std::shared_ptr<Json> Argument;

    STAGE_DESCRIBE(ClipEvent, (), Time, Call, Argument)
};

class AnimationClip final : public Asset {
public:
    // In seconds. If 0, the clip ends with its last key or event.
    float Length = 0;
    bool Loop = false;
    std::vector<ClipTrack> Tracks;
    // Sorted by time.
    std::vector<ClipEvent> Events;

    // Whether the clip calls this function. Check this before you wait for the call.
    bool HasEvent(std::string_view call) const;
    // Sets the animated properties to their values at this time of the clip. Calls no functions.
    void Sample(Object& object, float time) const;

    void OnAfterDeserialize(ReadContext& context);

private:
    STAGE_DESCRIBE(AnimationClip, (Asset), Length, Loop, Tracks, Events)
};

// A clip that runs on an object.
class ClipRun {
public:
    // The functions that the clip has to call. Call Raise after the object has been updated: the functions may change
    // anything, even this run.
    class Calls {
    public:
        void Raise() const;

    private:
        friend class ClipRun;
        struct Call {
            std::shared_ptr<const AnimationClip> clip;
            const ClipEvent* event;
            Ref<Object> object;
        };
        std::vector<Call> _calls;
    };

    ClipRun() = default;
    ClipRun(std::shared_ptr<const AnimationClip> clip, Object& object);

    const std::shared_ptr<const AnimationClip>& Clip() const { return _clip; }
    float Length() const { return _clip ? _clip->Length : 0; }
    float Time() const { return _time; }
    void SetTime(float time);
    // How far the clip has played: 0 is its beginning, 1 its end. Continues beyond 1 if the clip loops. Always 1
    // without a clip.
    float NormalizedTime() const;

    // Updates the object to the clip's current time. The clip begins to advance in the next frame.
    void Start();
    // Advances the clip by this time. If `seconds` is negative, runs backwards and calls no functions. Returns false if
    // the clip has ended.
    bool Advance(float seconds, Calls& calls);
    // Updates the object to the clip's current time.
    void Show() const;

private:
    struct Target {
        const ClipTrack* track;
        AnimatedProperty::Place place;
    };

    std::shared_ptr<const AnimationClip> _clip;
    Ref<Object> _object;
    std::vector<Target> _targets;
    float _time = 0;
    int _passes = 0;
    std::size_t _nextEvent = 0;
    std::int64_t _startFrame = -1;
};

STAGE_COMPILED_ONCE(AnimationClip);

}  // namespace stage
