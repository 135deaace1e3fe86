/*
 * Measures a booster's remaining time by the server's clock, and raises OnChanged when it is
 * extended or found to have ended.
 */
#include "game/boosters/timed_booster.h"

#include "game/session/server_time_service.h"

namespace Engine {

TimedBoosterUser::TimedBoosterUser(
    std::shared_ptr<ServerTimeService> clock, std::int64_t expiresAt, stage::Ticks safetyMargin)
    : _clock(std::move(clock)), _expiresAt(expiresAt), _safetyMargin(safetyMargin) {}

stage::Ticks TimedBoosterUser::TimeLeft() const {
    return std::max(_clock->TimeLeft(_expiresAt) - _safetyMargin, stage::Ticks::zero());
}

void TimedBoosterUser::Extend(std::int64_t expiresAt) {
    _expiresAt = expiresAt;
    // Lets CheckExpiry announce the new end as well.
    _wasActive = true;
    OnChanged.Raise();
}

void TimedBoosterUser::CheckExpiry() {
    // `exchange` returns the previous state, so only the step from active to ended raises the
    // event.
    if (std::exchange(_wasActive, IsActive()) && !_wasActive) OnChanged.Raise();
}

}  // namespace Engine
