// The implementation of a tween. Game code uses only its handle, Tween.
#pragma once

#include "stage/core/clock.h"
#include "stage/motion/tween.h"

namespace stage::detail {

// The base of all tweens. Keeps the time and calls the callbacks; derived classes move the value.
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
    // Whether a sequence runs this tween.
    bool IsNested = false;
    LoopType TheLoopType = LoopType::Restart;
    int Loops = 1;
    float TimeScale = 1;
    double Delay = 0;
    // The duration of one loop.
    double Duration;
    // The frame in which the tween was started, or continued after a pause. Its time begins to run in the next one.
    std::int64_t BornFrame = 0;
    Tween::Callback OnStart, OnUpdate, OnLoop, OnComplete;

    bool IsEndless() const { return Loops == Tween::Endless; }
    // The duration of all loops, including the delay. An endless tween counts as if it had only one loop.
    double Length() const { return Delay + Duration * std::max(Loops, 1); }
    // False if the tween was killed, has ended or has lost its target.
    bool IsActive() const { return !_isEnded && !(HasTarget && !Target); }

    void Advance(double seconds) { RunTo(_time + seconds * TimeScale); }
    // Advances to this time, in seconds since the start, and calls all callbacks on the way.
    void RunTo(double time);
    // Moves forward or back to this time without calling callbacks.
    void SkipTo(double time);
    void Kill(TweenEnd end);
    // Returns to the time before the delay, so that the tween can run again.
    void Rewind();
    // Drops all callbacks, and so everything that they hold.
    virtual void Release();

    // Reverses the tween: the target jumps to the value that was given as its end, then moves back to the value that it
    // had before.
    void StartFromGiven();

protected:
    // Reads the value from which the tween starts. Called only once, even if the tween runs several times.
    virtual void Begin() {}
    virtual void SwapEnds() {}
    // Sets the value for a moment in a loop. Takes the seconds since the loop began, and the index of the loop.
    virtual void Show(double, int) {}
    // Moves forward to a moment in a loop. A sequence also calls the callbacks of its parts on the way.
    virtual void Run(double position, int loop) { Show(position, loop); }
    virtual void OnRewind() {}

    // Returns the progress after easing: 0 is the beginning, 1 is the end. Some eases go below 0 or above 1.
    float EasedProgress(double position, int loop) const;

private:
    // The name of the tween in the log.
    std::string Name() const;
    void Call(const Tween::Callback& callback) const;
    void BeginOnce();
    void Finish();
    // Calls `work`. If it throws an exception, the tween no longer changes its value.
    template <class Work>
    void Guarded(Work work);

    bool _hasBegun = false;
    bool _isEnded = false;
    double _time = 0;
    int _loop = 0;
    bool _isStarted = false;
    bool _isFinished = false;
    // Whether the last step is done, but the end hasn't been reported yet.
    bool _isEndUnreported = false;
    // Whether the getter or setter has thrown an exception. The tween then no longer changes its value, but still
    // reports its end.
    bool _isBroken = false;
};

}  // namespace stage::detail
