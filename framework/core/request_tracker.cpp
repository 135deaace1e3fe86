/*
 * Schedules the next try of a failed request.
 */
#include "framework/core/request_tracker.h"

#include <algorithm>

#include "framework/core/base_feature.h"
#include "framework/core/timer_service.h"

namespace Foundation {

void RequestTracker::RetryLater(BaseFeature& feature, int requestNumber, std::function<void()> ask) {
    constexpr double Minute = 60, Hour = 60 * Minute;
    if (!IsLatest(requestNumber)) return;
    // Raises 0 to 60 on the first failure, and cuts 3840, twice 1920, to 3600.
    _secondsToWait = std::clamp(2 * _secondsToWait, Minute, Hour);
    const auto askAgain = [this, owner = feature.shared_from_this(), requestNumber, ask = std::move(ask)] {
        // A newer request may have begun during the pause, so the number is compared again.
        if (!owner->IsDisposed() && IsLatest(requestNumber)) ask();
    };
    feature.GetServiceResolver()->Require<ITimerService>()->StartTimer(
        _secondsToWait, stage::InAnyCase(askAgain), TimeMode::RealTime);
}

}  // namespace Foundation
