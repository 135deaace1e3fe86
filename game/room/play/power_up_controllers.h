// The round's power-up button: what it shows, and what a tap on it does.
#pragma once

#include "framework/engine.h"
#include "framework/ui/view_controller.h"

namespace Engine {

class PowerUpBaseView;
class PowerUpNoView;
class UsePowerUpController;
struct PowerUpsData;

class PowerUpStandardController final : public BaseViewController<PowerUpBaseView> {
    void OnInitialize(ResultCallback operationComplete) override;
    void OnViewLoaded() override;
    void OnPowerUpClicked();
    void ShowCharging(const PowerUpsData& data);
    // Cancels an open choice. The power-up isn't used.
    void StopChoosing();
    void EndUse();

    std::shared_ptr<UsePowerUpController> _use;
    // When the player last started to use a power-up, and when they last cancelled one, in seconds of
    // Clock::RealTime().
    double _takenAt = 0, _putBackAt = 0;
};

// Replaces the button in rooms without power-ups.
class PowerUpNoController final : public BaseViewController<PowerUpNoView> {
    void OnInitialize(ResultCallback operationComplete) override;
    void OnViewLoaded() override {}
};

}  // namespace Engine
