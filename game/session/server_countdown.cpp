/*
 * Turns a server timestamp into a remaining duration of at least one second and lets the timer
 * widget count it down.
 */
#include "game/session/server_countdown.h"

#include "game/session/server_time_service.h"

namespace Engine {

void CountDownTo(const stage::Ref<TimerText>& timer, std::int64_t endsAt, std::function<void()> onEnd) {
    if (!timer) return;
    timer->GetObject().SetActive(endsAt > 0);
    if (endsAt <= 0) return timer->Stop();
    const auto clock = BaseEngineBehaviour::GetServiceResolver()->Require<ServerTimeService>();
    const stage::Ticks left = std::max<stage::Ticks>(clock->TimeLeft(endsAt), std::chrono::seconds(1));
    timer->SetTime(left, [timer, onEnd = std::move(onEnd)] {
        // Hide first: `onEnd` may start a new countdown, which shows the timer again.
        timer->GetObject().Hide();
        if (onEnd) onEnd();
    });
}

}  // namespace Engine
