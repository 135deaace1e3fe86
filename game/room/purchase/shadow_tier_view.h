#pragma once

#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "framework/ui/widgets/extended_button.h"
#include "framework/ui/widgets/timer_text.h"
#include "stage/screen/image.h"

namespace Engine {

enum class ShadowTierInfoState { Description, HappyHour };

// What runs for a while, and until when.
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

    // Both counted from 0: the chosen tier, and the highest that may be chosen.
    void Show(int chosen, int highest, int tiersOfRoom);
    void SetCanIncrease(bool canIncrease);
    void ShowInfo(ShadowTierInfoState state) { SetState(static_cast<int>(state)); }
    // On a saga's line there may be two.
    const std::vector<stage::Ref<HappyHourView>>& HappyHours() const { return _happyHours; }
    // With the marker of the chosen tier.
    void ShowDoubleChests(bool shown);

private:
    using Objects = std::vector<stage::Ref<stage::Object>>;

    stage::Ref<ExtendedButton> plusButton, minusButton;
    // As far as the chosen tier, and as far as he may go.
    stage::Ref<stage::Image> _barOn, _barOff;
    // One for each tier.
    Objects _tiers, _progressParticles, _locks, _quibbs, _doubleChests;
    int _chosen = 0;
    bool _hasDoubleChests = false;
    stage::Ref<stage::Object> _description, _lockDescription;
    std::vector<stage::Ref<HappyHourView>> _happyHours;

    STAGE_DESCRIBE(ShadowTierView, (BaseView<>), plusButton, minusButton, _barOn, _barOff, _tiers, _progressParticles,
        _locks, _quibbs, _doubleChests, _description, _lockDescription, _happyHours)
};

}  // namespace Engine
