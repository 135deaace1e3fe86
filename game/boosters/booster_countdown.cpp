/*
 * Keeps a text in step with a booster's remaining time. Show subscribes to the booster and to a
 * slow periodic update, both lead to Update, and Update stops everything once the booster is no
 * longer active.
 */
#include "game/boosters/booster_countdown.h"

#include "framework/core/mono_service.h"
#include "framework/ui/widgets/timer_text.h"
#include "game/boosters/timed_booster.h"

namespace Engine {

void BoosterCountdown::Show(
    std::shared_ptr<TimedBoosterUser> booster, stage::Ref<TimerText> text, std::function<void()> onEnd) {
    Stop();
    if (!booster) return;
    _booster = std::move(booster);
    _text = text;
    _onEnd = std::move(onEnd);
    // No remaining time is -1, so the first Update always writes the text.
    _seconds = -1;
    _updates += _booster->OnChanged.Subscribe([this] { Update(); });
    if (const auto services = BaseEngineBehaviour::GetServiceResolver())
        if (const auto frames = services->Resolve<MonoService>())
            _updates += frames->OnSlowUpdate.Subscribe([this](double) { Update(); });
    Update();
}

void BoosterCountdown::Stop() {
    _updates.End();
    _booster.reset();
    _onEnd = {};
}

void BoosterCountdown::Update() {
    if (!_booster) return;
    // Rounds up, so 0.2 seconds still show as 1. The text is written only when the whole second
    // changes.
    const auto left = std::chrono::ceil<std::chrono::seconds>(_booster->TimeLeft()).count();
    if (_text && std::exchange(_seconds, left) != left) _text->FormatTime(static_cast<double>(left));
    if (_booster->IsActive()) return;
    // Taken out first, because Stop clears it. It runs last, so it can call Show for another
    // booster without Stop ending that one.
    const auto onEnd = std::exchange(_onEnd, {});
    Stop();
    if (onEnd) onEnd();
}

}  // namespace Engine
