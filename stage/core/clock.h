// The clock: frame time, real time and calendar time. A test can drive all three by hand.
#pragma once

#include <chrono>
#include <cstdint>
#include <ratio>

namespace stage {

class Stage;

// Dates are stored in these units of 100 ns. Year 1 and year 9999 both fit into 64 bits.
using Ticks = std::chrono::duration<std::int64_t, std::ratio<1, 10'000'000>>;
using UtcTime = std::chrono::sys_time<Ticks>;

// Seconds. Allow for this rounding error when you compare a sum of frame lengths with another time.
constexpr double FrameTolerance = 1e-5;

class Clock {
public:
    explicit Clock(Stage& stage);

    // The length of the last frame in seconds, without the time in which the window was hidden. DeltaTime is multiplied
    // by the time scale.
    float DeltaTime() const { return _deltaTime; }
    float UnscaledDeltaTime() const { return _unscaledDeltaTime; }
    // Game time at the start of this frame, in scaled seconds, and the number of frames begun so far.
    double Time() const { return _time; }
    std::int64_t FrameCount() const { return _frameCount; }

    // Seconds since the stage was created, including those in which the device was suspended. Setting the device's
    // clock doesn't affect them.
    double RealTime() const;
    UtcTime UtcNow() const;

    // The speed of game time. Always above 0: at 0, most network time-outs would stop, because they run on game time.
    float TimeScale() const { return _timeScale; }
    void SetTimeScale(float scale);

    // Advances real time and calendar time but not game time, as if the device had been suspended. Only for
    // StageOptions::drivenClocks.
    void Pass(double seconds);
    void SetUtc(UtcTime now);

    // Called by the frame loop. `seconds` is the unscaled length of the last frame.
    void BeginFrame(double seconds);

private:
    const bool _isDriven;
    float _deltaTime = 0;
    float _unscaledDeltaTime = 0;
    float _timeScale = 1;
    double _time = 0;
    std::int64_t _frameCount = 0;
    double _realTime = 0;
    double _startTime = 0;
    UtcTime _utc;
};

}  // namespace stage
