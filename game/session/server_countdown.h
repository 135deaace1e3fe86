// Shows how much time is left until a certain moment, according to the server's clock. Works with a "ui/Countdown" or
// any other TimerText:
//
//     CountDownTo(View()->_timeLeft, answer.Data().endsat(), WhileAlive([this] { Refresh(); }));
#pragma once

#include <cstdint>
#include <functional>

#include "framework/engine.h"
#include "framework/ui/widgets/timer_text.h"

namespace Engine {

// `endsAt` is in milliseconds since 1970, as the server sends it. The timer is hidden if `endsAt` is 0, and when the
// countdown has ended. If `endsAt` has already passed, `onEnd` runs a second later.
void CountDownTo(const stage::Ref<TimerText>& timer, std::int64_t endsAt, std::function<void()> onEnd = {});

}  // namespace Engine
