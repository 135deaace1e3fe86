// The player chooses his stake: a higher one costs more and pays more.
#pragma once

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/boosters/booster_countdown.h"

namespace Engine {

class ShadowTierView;
class TimedBoosterUser;

class ShadowTierController final : public BaseViewController<ShadowTierView> {
private:
    void OnViewLoaded() override;
    void OnChildrenDisposed() override;
    void Refresh();
    // Nothing when none runs here.
    std::shared_ptr<TimedBoosterUser> FindHappyHour() const;
    void ShowHappyHour();

    BoosterCountdown _happyHour;
    stage::Subscription _explanation;
};

}  // namespace Engine
