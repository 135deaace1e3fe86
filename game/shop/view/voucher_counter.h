// The player's vouchers, in dollars.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "stage/motion/tween.h"
#include "stage/screen/text.h"

namespace Engine {

class VoucherCounterView final : public SubView<> {
public:
    void SetVoucherAmount(std::int64_t cents);
    // Moves the tooltip in front of everything else in the popup, just below the counter. Call this before showing it.
    void RaiseTooltip();
    // Counts from the old amount to the new one.
    void AnimateCent(std::int64_t prevValue, std::int64_t depositValue, std::function<void()> onComplete);

private:
    stage::Ref<stage::RectTransform> _tooltipView;
    std::optional<stage::Vector2> _tooltipPlace;
    stage::Ref<stage::Text> _voucherText;
    std::string _voucherTextFormat = "$0.00";
    float _countDuration = 2;
    // Whether the counter is hidden from players who have no vouchers.
    bool _hidesWhenEmpty = false;

    STAGE_DESCRIBE(VoucherCounterView, (SubView<>), RaiseTooltip, _tooltipView, _voucherText, _voucherTextFormat,
        _countDuration, _hidesWhenEmpty)
};

}  // namespace Engine
