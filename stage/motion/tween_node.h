// What a tween's handle points at. For the sources of this folder.
#pragma once

#include "stage/core/clock.h"
#include "stage/motion/tween.h"

namespace stage::detail {

// Runs its time and its callbacks; what is shown meanwhile is up to derived classes.
class TweenNode {
public:
    explicit TweenNode(double duration) : Duration(std::max(duration, 0.0)) {}
    virtual ~TweenNode() = default;

    Ref<Entity> Target;
    bool HasTarget = false;
    Ease TheEase = Ease::Unset;
    Curve TheCurve;
    bool FollowsCurve = false;
    bool IsPaused = false;
    // Driven by a sequence.
    bool IsNested = false;
    LoopType TheLoopType = LoopType::Restart;
    int Loops = 1;
    float TimeScale = 1;
    double Delay = 0;
    // Of one loop.
    double Duration;
    // Time begins to count in the frame after this one.
    std::int64_t BornFrame = 0;
    Tween::Callback OnStart, OnUpdate, OnLoop, OnComplete;

    bool IsEndless() const { return Loops == Tween::Endless; }
    // Of all loops, delay included. An endless one counts once.
    double Length() const { return Delay + Duration * std::max(Loops, 1); }
    // False once it was killed, came to its end or lost its target.
    bool IsActive() const { return !_isEnded && !(HasTarget && !Target); }

    void Advance(double seconds) { RunTo(_time + seconds * TimeScale); }
    // Forward to a moment since its making, with all callbacks on the way.
    void RunTo(double time);
    // To any moment, without callbacks.
    void SkipTo(double time);
    void Kill(TweenEnd end);
    // Back before its delay, so that it can run once more.
    void Rewind();
    // Drops callbacks and what they hold.
    virtual void Release();

    // Starts at the given value, at once, and ends at the present one.
    void StartFromGiven();

protected:
    // Reads where it starts. Once, however often it runs.
    virtual void Begin() {}
    virtual void SwapEnds() {}
    // `position` is the time since the loop began, from 0 to the duration.
    virtual void Show(double, int) {}
    // The same on the way forward, with the callbacks of parts.
    virtual void Run(double position, int loop) { Show(position, loop); }
    virtual void OnRewind() {}

    // Eased, from 0 to 1.
    float WayAt(double position, int loop) const;

private:
    // For the log.
    std::string Name() const;
    void Call(const Tween::Callback& callback) const;
    void BeginOnce();
    void Finish();
    // Moves something, and notes when that fails.
    template <class Work>
    void Guarded(Work work);

    bool _hasBegun = false;
    bool _isEnded = false;
    double _time = 0;
    int _loop = 0;
    bool _isStarted = false;
    bool _isFinished = false;
    // Its last step is done, but nobody has heard of the end yet.
    bool _owesEnd = false;
    // Its getter or setter threw. It moves nothing any more, but still reports its end.
    bool _isBroken = false;
};

}  // namespace stage::detail
