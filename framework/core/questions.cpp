/*
 * Repeats a refused request through the timer service, with growing pauses.
 */
#include "framework/core/questions.h"

#include <algorithm>

#include "framework/core/base_feature.h"
#include "framework/core/timer_service.h"

namespace Foundation {

void Questions::AskAgainLater(BaseFeature& feature, int question, std::function<void()> ask) {
    constexpr double Minute = 60, Hour = 60 * Minute;
    if (!IsLatest(question)) return;
    // From 0, the pauses become 60, 120, 240 and so on to 1920, then 3600. Accept sets the value
    // back to 0.
    _secondsToWait = std::clamp(2 * _secondsToWait, Minute, Hour);
    const auto askAgain = [this, owner = feature.shared_from_this(), question, ask = std::move(ask)] {
        if (!owner->IsDisposed() && IsLatest(question)) ask();
    };
    feature.GetServiceResolver()->Require<ITimerService>()->StartTimer(_secondsToWait, askAgain, TimeMode::RealTime);
}

}  // namespace Foundation
