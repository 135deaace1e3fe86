// A countdown to a moment at the server, in any "ui/Countdown" or other TimerText:
//
//     CountDownTo(View()->_timeLeft, answer.Data().endsat(), WhileAlive([this] { Refresh(); }));
#pragma once

#include <cstdint>
#include <functional>

#include "framework/engine.h"
#include "framework/ui/widgets/timer_text.h"

namespace Engine {

// The moment is in milliseconds since 1970, as the server sends it. Without one, which is 0, and once it has come,
// nothing shows. The callback always comes later, also when the moment has passed.
void CountDownTo(const stage::Ref<TimerText>& timer, std::int64_t endsAt, std::function<void()> onEnd = {});

}  // namespace Engine
