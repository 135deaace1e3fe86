#include "framework/ui/widgets/timer_text.h"

namespace Foundation {

STAGE_REGISTER(TimerText);

void TimerText::SetTime(stage::Ticks time, std::function<void()> onTimerEnd) {
    const auto seconds = static_cast<double>(std::chrono::duration_cast<std::chrono::seconds>(time).count());
    FormatTime(seconds);
    if (_timer) _timer->StopTimer();
    const auto timers = GetTimerService();
    if (!timers) return;
    const stage::Ref<TimerText> self(this);
    _timer = timers->StartPerSecondTimer(
        seconds,
        [self, onTimerEnd = std::move(onTimerEnd)] {
            if (self) self->_timer.reset();
            if (onTimerEnd) onTimerEnd();
        },
        [self](double left) {
            if (self) self->FormatTime(std::max(std::trunc(left), 0.0));
        },
        false, TimeMode::RealTime);
}

void TimerText::FormatTime(double secondsLeft) { SetTimeToComponent(Format.FormatTime(secondsLeft)); }

void TimerText::SetTimeToComponent(const std::string& formattedTime) {
    if (_textComponent) _textComponent->SetText(formattedTime);
}

void TimerText::OnBaseMonoDestroy() {
    if (_timer) _timer->StopTimer();
    BaseView::OnBaseMonoDestroy();
}

}  // namespace Foundation
