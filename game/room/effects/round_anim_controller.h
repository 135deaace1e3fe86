// Callouts: large texts that appear on the screen when a round starts or ends, or when an effect such as double XP
// begins.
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
    void ShowRoundStartAnimation();
    // The callback runs when the callout has gone or, if there is no callout, after a pause.
    void ShowRoundOverAnimation(ResultCallback onComplete);
    void ShowDoubleXpAnim(ResultCallback onComplete = {});
    void ShowDoublePayoutAnim(ResultCallback onComplete = {});
    void ShowNitroAnimation();

private:
    using Callout = stage::Ref<AnimatorTransition>;

    void OnInitialize(ResultCallback operationComplete) override;
    void OnDispose() override;

    void Load(const std::string& assetName, Callout& callout);
    void Show(const Callout& callout, ResultCallback onComplete);
    void FadeBanners() const;
    void ShowSign(PowerUpType type) const;

    Callout _roundStartAnim, _roundOverAnim, _doubleXpAnim, _doublePayoutAnim, _nitro;
    bool _isRoundStarting = false;
    double _roundLastsUntil = 0;
};

}  // namespace Engine
