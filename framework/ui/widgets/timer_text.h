// A countdown on the screen.
#pragma once

#include <functional>

#include "framework/core/timer_service.h"
#include "framework/texts/timer_formatter.h"
#include "framework/ui/view.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"

namespace Foundation {

class TimerText : public BaseView<> {
public:
    ~TimerText() override;

    // Counts down in real time, even while the game is in the background. The callback isn't called if the view is
    // destroyed or another countdown replaces this one.
    void SetTime(stage::Ticks time, std::function<void()> onTimerEnd = {});
    void FormatTime(double secondsLeft);
    void Stop();

protected:
    virtual void SetTimeToComponent(const std::string& formattedTime);

private:
    TimerFormatter Format;
    stage::Ref<stage::Text> _textComponent;
    // The background of the countdown, and its sprite for the last hour.
    stage::Ref<stage::Image> _plate;
    std::shared_ptr<const stage::Sprite> _lastHourPlate;
    // Hides the countdown while more days than this are left. With 0, it is always shown.
    int _mostDays = 0;
    TimerPtr _timer;

    STAGE_DESCRIBE(TimerText, (BaseView<>), Format, _textComponent, _plate, _lastHourPlate, _mostDays)
};

}  // namespace Foundation

namespace stage {
STAGE_COMPILED_ONCE(Foundation::TimerText);
}
