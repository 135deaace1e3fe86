#pragma once

#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "framework/ui/widgets/extended_button.h"
#include "framework/ui/widgets/timer_text.h"
#include "stage/screen/image.h"
#include "stage/widgets/button.h"

namespace Engine {

enum class ShadowTierInfoState { Description, HappyHour };

class ShadowTierView final : public BaseView<> {
public:
    const stage::Ref<ExtendedButton>& PlusButton() const { return plusButton; }
    const stage::Ref<ExtendedButton>& MinusButton() const { return minusButton; }

    // Both counted from 0: the chosen tier, and the highest that may be chosen.
    void Show(int chosen, int highest, int tiersOfRoom);
    void SetCanIncrease(bool canIncrease);
    void ShowInfo(ShadowTierInfoState state) { SetState(static_cast<int>(state)); }
    const stage::Ref<TimerText>& HappyHourTimer() const { return _happyHourTimer; }
    const stage::Ref<stage::Image>& HappyHourIcon() const { return _happyHourIcon; }
    // Tells what it is good for.
    const stage::Ref<stage::Button>& HappyHourButton() const { return _happyHourButton; }
    // In place of the usual marker.
    void ShowDoubleChests(bool shown);

private:
    using Objects = std::vector<stage::Ref<stage::Object>>;

    stage::Ref<ExtendedButton> plusButton, minusButton;
    // How full the bars are at each tier.
    std::vector<float> _progressSteps;
    stage::Ref<stage::Image> _barOn, _barOff;
    // One for each tier.
    Objects _tiers, _progressParticles, _locks, _quibbs, _doubleChests;
    stage::Ref<stage::Object> _quibbsContainer, _doubleChestsContainer, _description, _lockDescription;
    stage::Ref<TimerText> _happyHourTimer;
    stage::Ref<stage::Image> _happyHourIcon;
    stage::Ref<stage::Button> _happyHourButton;

    STAGE_DESCRIBE(ShadowTierView, (BaseView<>), plusButton, minusButton, _progressSteps, _barOn, _barOff, _tiers,
                   _progressParticles, _locks, _quibbs, _doubleChests, _quibbsContainer, _doubleChestsContainer,
                   _description, _lockDescription, _happyHourTimer, _happyHourIcon, _happyHourButton)
};

}  // namespace Engine
