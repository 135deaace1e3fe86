// A countdown on the screen.
#pragma once

#include <functional>

#include "framework/core/timer_service.h"
#include "framework/texts/timer_formatter.h"
#include "framework/ui/view.h"
#include "stage/screen/text.h"

namespace Foundation {

class TimerText : public BaseView<> {
public:
    // Counts down in real time, also while the game is away. The callback does not run once the view has gone, or when
    // another countdown took its place.
    void SetTime(stage::Ticks time, std::function<void()> onTimerEnd = {});
    void FormatTime(double secondsLeft);

protected:
    void OnBaseMonoDestroy() override;
    virtual void SetTimeToComponent(const std::string& formattedTime);

private:
    TimerFormatter Format;
    stage::Ref<stage::Text> _textComponent;
    TimerPtr _timer;

    STAGE_DESCRIBE(TimerText, (BaseView<>), Format, _textComponent)
};

}  // namespace Foundation
