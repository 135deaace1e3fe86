// Clips: what moves on an object and the objects below it, and what is called on the way.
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
    // How this key is reached from the one before.
    Ease ease = Ease::Linear;
    // Of the property's type; where it blends, the same as numbers.
    std::shared_ptr<void> value;
    AnimatedProperty::Numbers numbers{};
};

struct ClipTrack {
    // Below the animated object; empty for the object itself.
    std::string Path;
    const AnimatedProperty* Property = nullptr;
    // By time.
    std::vector<ClipKey> Keys;

    void Show(const AnimatedProperty::Place& place, float time) const;
};

template <>
struct ValueTraits<ClipTrack> {
    static constexpr ValueKind Kind = ValueKind::Record;
    static void Read(const Json& json, ClipTrack& track, ReadContext& context);
    static void Write(Json& json, const ClipTrack& track);
};

// Calls an operation of the animated object's components, with no argument, an int, a float or a text.
struct ClipEvent {
    float Time = 0;
    std::string Call;
    std::shared_ptr<Json> Argument;

    STAGE_DESCRIBE(ClipEvent, (), Time, Call, Argument)
};

class AnimationClip final : public Asset {
public:
    // In seconds. Without one it ends with its last key or event.
    float Length = 0;
    bool Loop = false;
    std::vector<ClipTrack> Tracks;
    // By time.
    std::vector<ClipEvent> Events;

    // For whoever counts on being called.
    bool HasEvent(std::string_view call) const;
    // Puts the object into the clip's pose of that moment. Calls nothing.
    void Sample(Object& object, float time) const;

    void OnAfterDeserialize(ReadContext& context);

private:
    STAGE_DESCRIBE(AnimationClip, (Asset), Length, Loop, Tracks, Events)
};

// A clip on its way over one object.
class ClipRun {
public:
    // What happened on the way, to be raised when the pose stands: it may change anything, this run included.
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
    // 1 at the end; a looping clip counts on. Without a clip it is at its end.
    float NormalizedTime() const;

    // Time begins to count in the next frame.
    void Start();
    // Backwards with negative seconds, without calls. False once it has come to an end.
    bool Advance(float seconds, Calls& calls);
    // The pose where it stands.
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
