// How long a race still runs, wherever it shows: "race/Clock". When its time is up, it says so.
#pragma once

#include "framework/engine.h"
#include "framework/ui/widgets/timer_text.h"
#include "stage/assets/wired_event.h"

namespace Engine {

class CardMinigameModel;

class RaceClock final : public BaseView<> {
public:
    void Show(const CardMinigameModel& race);

private:
    stage::Ref<TimerText> _time;
    stage::Ref<stage::Object> _finished;
    // Nothing is promised any more.
    stage::WiredEvent<> _onEnd;
    STAGE_DESCRIBE(RaceClock, (BaseView<>), _time, _finished, _onEnd)
};

}  // namespace Engine
