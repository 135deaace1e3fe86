// The calendar, with a prize for each day of four weeks. It opens by itself in the lobby when a day is due. A player
// who stays away too long begins again with day 1.
#pragma once

#include <cstdint>
#include <memory>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/core/timer_service.h"
#include "framework/engine.h"

namespace Foundation {
class PopupControllerBase;
}

namespace Engine {

class RewardCalendarFeature final : public BaseFeature {
public:
    // Shows the calendar now, or as soon as the next day is due. Calls back immediately, without waiting for the popup.
    void ShowRewardCalendarPopup(const ResultCallback& onComplete = {});
    // Whether there is a day to open. If this is called during the tutorial, it stays false until the client restarts.
    bool IsAvailable();

private:
    void Initialize() override;
    void OnDispose() override;

    void WaitForNextDay();
    void ShowPopup();
    void StartLossTimer();
    std::int64_t TimeUntilLoss() const;

    bool _wasTutorialLockedInSession = false;
    std::shared_ptr<PopupControllerBase> _popup;
    stage::Subscription _popupEnd;
    bool _reopensAfterClose = false;
    TimerPtr _nextDayTimer, _lossTimer;
};

}  // namespace Engine
