// Warns the player when the server announces maintenance. After each popup, the next one has to wait for a while.
#pragma once

#include <optional>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/engine.h"

namespace Engine {

class PendingMaintenanceFeatureConfig final : public BaseFeatureConfig {
public:
    enum class RunMode { Clamp, Loop };

    RunMode Mode = RunMode::Clamp;
    // The delay after the first popup, after the second, and so on. Then Clamp repeats the last delay. Loop leaves
    // out the last delay, and starts again with the first.
    std::vector<int> DelaysInSeconds{600, 300, 120};

    STAGE_DESCRIBE(PendingMaintenanceFeatureConfig, (BaseFeatureConfig), Mode, DelaysInSeconds)
    BOOST_DESCRIBE_NESTED_ENUM(RunMode, Clamp, Loop)
};

class PendingMaintenanceFeature final : public BaseFeature {
public:
    // False once the player couldn't sign in because of maintenance.
    bool IsAllowedToShowPopup = true;

    // Announces maintenance. Players can still play for `endsIn` milliseconds.
    void TryShowMaintenancePopup(int endsIn);

private:
    void Initialize() override;
    void OnSlowUpdate();
    double NextDelay();

    std::shared_ptr<const PendingMaintenanceFeatureConfig> _config;
    int _delayId = -1;
    // In seconds of real time, which also passes while the game is in the background.
    double _nextPopupAt = 0;
    // When the maintenance begins, in seconds of real time. nullopt once the popup has been shown.
    std::optional<double> _pendingDeadline;
};

}  // namespace Engine
