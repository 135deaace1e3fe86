/*
 * Keeps game time, real time and calendar time, either from the system's clocks or, if driven,
 * from what Pass, BeginFrame and SetUtc are given.
 */
#include "stage/core/clock.h"

#include "stage/core/log.h"
#include "stage/core/stage.h"
#include "stage/system/boot_time.h"

namespace stage {

namespace {

// The date at which the clocks start with StageOptions::drivenClocks. It is easy to recognize when a test fails.
constexpr UtcTime DrivenStart = std::chrono::sys_days{std::chrono::year{2026} / 1 / 1};

}  // namespace

Clock::Clock(Stage& stage)
    : _isDriven(stage.Options().drivenClocks), _startTime(_isDriven ? 0 : SecondsSinceBoot()), _utc(DrivenStart) {}

double Clock::RealTime() const { return _isDriven ? _realTime : SecondsSinceBoot() - _startTime; }

UtcTime Clock::UtcNow() const {
    return _isDriven ? _utc : std::chrono::time_point_cast<Ticks>(std::chrono::system_clock::now());
}

void Clock::SetTimeScale(float scale) {
    // Written with a negation so that NaN is refused as well.
    if (!(scale > 0)) {
        LogError("[Stage][Clock] time scale " + std::to_string(scale) +
                 " is ignored: it must be above 0, or network time-outs would stop");
        return;
    }
    _timeScale = scale;
}

void Clock::Pass(double seconds) {
    _realTime += seconds;
    _utc += std::chrono::round<Ticks>(std::chrono::duration<double>(seconds));
}

void Clock::SetUtc(UtcTime now) { _utc = now; }

void Clock::BeginFrame(double seconds) {
    if (_isDriven) Pass(seconds);
    // At a time scale of 0.5, a frame of 0.02 s adds 0.01 to _time, while driven real time
    // advances by the full 0.02.
    _unscaledDeltaTime = static_cast<float>(seconds);
    _deltaTime = static_cast<float>(seconds * _timeScale);
    _time += seconds * _timeScale;
    ++_frameCount;
}

}  // namespace stage
