// Counts down to the end of a race, then shows that it is over. Its template is "race/Clock".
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
    // Raised when the race is over, to hide texts that promise prizes.
    stage::WiredEvent<> _onEnd;
    STAGE_DESCRIBE(RaceClock, (BaseView<>), _time, _finished, _onEnd)
};

}  // namespace Engine
