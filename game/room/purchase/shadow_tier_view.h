#pragma once

#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "framework/ui/widgets/extended_button.h"
#include "framework/ui/widgets/timer_text.h"
#include "stage/screen/image.h"

namespace Engine {

enum class ShadowTierInfoState { Description, HappyHour };

// The icon of a happy hour, and the time until it ends.
class HappyHourView final : public BaseView<> {
public:
    stage::Ref<stage::Image> _icon;
    stage::Ref<TimerText> _timer;

    STAGE_DESCRIBE(HappyHourView, (BaseView<>), _icon, _timer)
};

class ShadowTierView final : public BaseView<> {
public:
    const stage::Ref<ExtendedButton>& PlusButton() const { return plusButton; }
    const stage::Ref<ExtendedButton>& MinusButton() const { return minusButton; }

    // `chosen` and `highest` are counted from 0: the chosen tier, and the highest one that the player may choose.
    void Show(int chosen, int highest, int tiersOfRoom);
    void SetCanIncrease(bool canIncrease);
    void ShowInfo(ShadowTierInfoState state) { SetState(static_cast<int>(state)); }
    // One view for each happy hour. In a saga, two can be active at the same time.
    const std::vector<stage::Ref<HappyHourView>>& HappyHours() const { return _happyHours; }
    // Shows the sign for doubled chests beside the chosen tier.
    void ShowDoubleChests(bool shown);

private:
    using Objects = std::vector<stage::Ref<stage::Object>>;

    stage::Ref<ExtendedButton> plusButton, minusButton;
    // Bars up to the chosen tier, and up to the highest one that the player may choose.
    stage::Ref<stage::Image> _barOn, _barOff;
    // One object for each tier.
    Objects _tiers, _progressParticles, _locks, _quibbs, _doubleChests;
    int _chosen = 0;
    bool _hasDoubleChests = false;
    stage::Ref<stage::Object> _description, _lockDescription;
    std::vector<stage::Ref<HappyHourView>> _happyHours;

    STAGE_DESCRIBE(ShadowTierView, (BaseView<>), plusButton, minusButton, _barOn, _barOff, _tiers, _progressParticles,
        _locks, _quibbs, _doubleChests, _description, _lockDescription, _happyHours)
};

}  // namespace Engine
