// The round's large callouts: it begins, it is over, something counts double from now on.
#pragma once

#include <memory>
#include <string>

#include "framework/engine.h"
#include "framework/ui/controller.h"
#include "game/round/power_ups_feature.h"

namespace Foundation {
class AnimatorTransition;
}

namespace Engine {

class RoundAnimController final : public BaseController<> {
public:
    // All call back when the callout has gone, also when there is none to show.
    void ShowRoundStartAnimation(ResultCallback onComplete = {});
    void ShowRoundOverAnimation(ResultCallback onComplete);
    void ShowDoubleXpAnim(ResultCallback onComplete = {});
    void ShowDoublePayoutAnim(ResultCallback onComplete = {});
    void ShowNitroAnimation();

private:
    using Callout = stage::Ref<AnimatorTransition>;

    void OnInitialize(ResultCallback operationComplete) override;
    void OnDispose() override;

    template <class T>
    auto Load(const std::string& assetName, stage::Ref<T>& callout);
    void Show(const Callout& callout, ResultCallback onComplete);
    void ShowSign(PowerUpType type) const;

    Callout _roundStartAnim, _roundOverAnim, _doubleXpAnim, _doublePayoutAnim, _nitro;
};

}  // namespace Engine
