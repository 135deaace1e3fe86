// All time comes from here: the frame's, the real one and the calendar's. A test drives all three by hand.
#pragma once

#include <chrono>
#include <cstdint>
#include <ratio>

namespace stage {

class Stage;

// 100 ns, the unit in which dates are stored and sent. Counted this way, year 1 and year 9999 both fit.
using Ticks = std::chrono::duration<std::int64_t, std::ratio<1, 10'000'000>>;
using UtcTime = std::chrono::sys_time<Ticks>;

// Sums of frame lengths may miss a round figure by so many seconds.
constexpr double FrameTolerance = 1e-5;

class Clock {
public:
    explicit Clock(Stage& stage);

    // Length of the last frame in seconds; the first one follows the time scale, a hidden window's gap is left out.
    float DeltaTime() const { return _deltaTime; }
    float UnscaledDeltaTime() const { return _unscaledDeltaTime; }
    // Scaled game time at the start of this frame, and the number of frames begun.
    double Time() const { return _time; }
    std::int64_t FrameCount() const { return _frameCount; }

    // Seconds since the program started. Counts suspension and ignores changes of the device's time.
    double RealTime() const;
    UtcTime UtcNow() const;

    // Time-outs of the network run on game time, so the scale is never 0.
    float TimeScale() const { return _timeScale; }
    void SetTimeScale(float scale);

    // Driven clocks only: lets real and calendar time pass between frames, as a suspended device does.
    void Pass(double seconds);
    void SetUtc(UtcTime now);

    // For the frame loop. `seconds` is the unscaled length of the frame that begins.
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
