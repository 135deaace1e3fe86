// The banner of a sale, in the shop and in the lobby.
#pragma once

#include "framework/engine.h"
#include "framework/ui/view_context.h"
#include "framework/ui/widgets/timer_text.h"

namespace Engine {

class ShopSaleBannerView final : public ContextView<> {
public:
    // Starts the countdown. If the sale has no end, pass zero to hide the countdown.
    void SetTime(stage::Ticks timeLeft, std::function<void()> onTimerEnd = {});

private:
    stage::Ref<stage::Object> _timerGroup;
    stage::Ref<TimerText> _timerText;

    STAGE_DESCRIBE(ShopSaleBannerView, (ContextView<>), _timerGroup, _timerText)
};

}  // namespace Engine
