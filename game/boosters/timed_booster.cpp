#include "game/boosters/timed_booster.h"

#include "game/shell/server_time_service.h"

namespace Engine {

TimedBoosterUser::TimedBoosterUser(std::shared_ptr<ServerTimeService> clock, std::int64_t expiresAt)
    : _clock(std::move(clock)), _expiresAt(expiresAt) {}

stage::Ticks TimedBoosterUser::TimeLeft() const { return std::max(_clock->TimeLeft(_expiresAt), stage::Ticks::zero()); }

void TimedBoosterUser::Extend(std::int64_t expiresAt) {
    _expiresAt = expiresAt;
    OnChanged.Raise();
}

}  // namespace Engine
