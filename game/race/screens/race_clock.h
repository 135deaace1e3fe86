// How long a race still runs, wherever it shows: "race/Clock". When its time is up, it says so.
#pragma once

#include <functional>

#include "framework/engine.h"
#include "framework/ui/widgets/timer_text.h"

namespace Engine {

class CardMinigameModel;

class RaceClock final : public BaseView<> {
public:
    void Show(const CardMinigameModel& race, std::function<void()> onEnd = {});

private:
    stage::Ref<TimerText> _time;
    stage::Ref<stage::Object> _finished;
    STAGE_DESCRIBE(RaceClock, (BaseView<>), _time, _finished)
};

}  // namespace Engine
