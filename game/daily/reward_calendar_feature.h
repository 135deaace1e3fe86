// The hall's calendar: a prize for every day, four weeks long. It opens by itself when a day is due, in the lobby. Who
// stays away for too long begins anew.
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
    // Offers it now, or as soon as the next day is due. Calls back at once: nobody waits for the popup.
    void ShowRewardCalendarPopup(const ResultCallback& onComplete = {});
    // Not for the rest of a run in which the player has been shown around.
    bool IsAvailable();

private:
    void Initialize() override;
    void OnDispose() override;

    void WaitForNextDay();
    void ShowPopup();
    void WatchRun();
    std::int64_t TimeUntilLoss() const;

    bool _wasTutorialLockedInSession = false;
    std::shared_ptr<PopupControllerBase> _popup;
    stage::Subscription _popupEnd;
    bool _beginsAnew = false;
    TimerPtr _nextDay, _loss;
};

}  // namespace Engine
