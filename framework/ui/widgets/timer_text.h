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

    // Counts down in real time, also while the game is away. The callback does not run once the view has gone, or when
    // another countdown took its place.
    void SetTime(stage::Ticks time, std::function<void()> onTimerEnd = {});
    void FormatTime(double secondsLeft);
    void Stop();

protected:
    virtual void SetTimeToComponent(const std::string& formattedTime);

private:
    TimerFormatter Format;
    stage::Ref<stage::Text> _textComponent;
    // What the time stands on, and how that looks in the last hour.
    stage::Ref<stage::Image> _plate;
    std::shared_ptr<const stage::Sprite> _lastHourPlate;
    // It is hidden while there are more. 0: it always shows.
    int _mostDays = 0;
    TimerPtr _timer;

    STAGE_DESCRIBE(TimerText, (BaseView<>), Format, _textComponent, _plate, _lastHourPlate, _mostDays)
};

}  // namespace Foundation

namespace stage {
STAGE_COMPILED_ONCE(Foundation::TimerText);
}
