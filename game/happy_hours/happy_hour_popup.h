// The popup that says what a booster does, and how much time is left.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/boosters/booster_countdown.h"
#include "game/boosters/timed_booster.h"

namespace Engine {

class HappyHourPopupView;

class HappyHourPopupController final : public BasePopupController<HappyHourPopupView> {
public:
    static void Show(const ServiceResolver& services, std::shared_ptr<TimedBoosterUser> booster);

private:
    void OnViewLoaded() override;
    void OnChildrenDisposed() override { _time.Stop(); }
    std::string ContinentNames() const;

    std::shared_ptr<TimedBoosterUser> _booster;
    BoosterCountdown _time;
};

}  // namespace Engine
