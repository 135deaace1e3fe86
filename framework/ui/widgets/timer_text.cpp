#include "framework/ui/widgets/timer_text.h"

namespace Foundation {

STAGE_REGISTER(TimerText);

// Stop the timer here: OnBaseMonoDestroy isn't called for an object that has never been active.
TimerText::~TimerText() {
    if (_timer) _timer->StopTimer();
}

void TimerText::SetTime(stage::Ticks time, std::function<void()> onTimerEnd) {
    // Show whole seconds, but don't round the timer's own time: it would end too early.
    const double seconds = std::chrono::duration<double>(time).count();
    FormatTime(std::max(std::trunc(seconds), 0.0));
    if (_timer) std::exchange(_timer, nullptr)->StopTimer();
    const auto timers = GetTimerService();
    if (!timers) return;
    const TimerPtr timer = timers->StartPerSecondTimer(seconds, WhileAlive([this, onTimerEnd = std::move(onTimerEnd)] {
        _timer.reset();
        if (onTimerEnd) onTimerEnd();
    }),
        WhileAlive([this](double left) { FormatTime(std::max(std::trunc(left), 0.0)); }), false, TimeMode::RealTime);
    // If the time was 0, the timer has already ended, and its callback may have started a new one. Don't replace the
    // new timer.
    if (timer && timer->IsActive()) _timer = timer;
}

void TimerText::FormatTime(double secondsLeft) {
    constexpr double Hour = 60 * 60, Day = 24 * Hour;
    SetTimeToComponent(Format.FormatTime(secondsLeft));
    if (_plate) _plate->SetOverrideSprite(secondsLeft < Hour ? _lastHourPlate : nullptr);
    if (_mostDays > 0) GetObject().SetActive(secondsLeft < (_mostDays + 1) * Day);
}

void TimerText::Stop() {
    if (_timer) std::exchange(_timer, nullptr)->StopTimer();
    if (_plate) _plate->SetOverrideSprite(nullptr);
}

void TimerText::SetTimeToComponent(const std::string& formattedTime) {
    if (_textComponent) _textComponent->SetText(formattedTime);
}

}  // namespace Foundation

namespace stage {
STAGE_COMPILE(Foundation::TimerText);
}
