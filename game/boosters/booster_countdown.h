// Shows the time that a booster has left, even if it is extended, and calls back when it has ended.
//
//     _discountTime.Show(booster, View()->_discountTimer, [this] { View()->HideDiscount(); });
#pragma once

#include <functional>
#include <memory>

#include "framework/engine.h"
#include "stage/core/event.h"
#include "stage/core/ref.h"

namespace Foundation {
class TimerText;
}

namespace Engine {

class TimedBoosterUser;

class BoosterCountdown {
public:
    // Shows the time that `booster` has left. An earlier booster is no longer shown. If `booster` has already ended,
    // `onEnd` runs immediately.
    void Show(std::shared_ptr<TimedBoosterUser> booster, stage::Ref<TimerText> text, std::function<void()> onEnd = {});
    void Stop();

private:
    void Update();

    std::shared_ptr<TimedBoosterUser> _booster;
    stage::Ref<TimerText> _text;
    std::function<void()> _onEnd;
    // The time shown, in seconds.
    std::int64_t _seconds = -1;
    stage::Subscriptions _updates;
};

}  // namespace Engine
