// Tells the player in time that the server will rest. The closer it comes, the more often he hears of it.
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
    // After the first notice, after the second, and so on.
    std::vector<int> DelaysInSeconds{600, 300, 120};

    STAGE_DESCRIBE(PendingMaintenanceFeatureConfig, (BaseFeatureConfig), Mode, DelaysInSeconds)
    BOOST_DESCRIBE_NESTED_ENUM(RunMode, Clamp, Loop)
};

class PendingMaintenanceFeature final : public BaseFeature {
public:
    // Off once the server rests.
    bool IsAllowedToShowPopup = true;

    // As if the server had said so. Milliseconds.
    void TryShowMaintenancePopup(int endsIn);

private:
    void Initialize() override;
    void OnSlowUpdate();
    double NextDelay();

    std::shared_ptr<const PendingMaintenanceFeatureConfig> _config;
    int _delayId = -1;
    // In seconds of real time. It goes on while the game is away.
    double _nextPopupAt = 0;
    // When the server begins to rest, while the player is still to hear of it.
    std::optional<double> _pendingDeadline;
};

}  // namespace Engine
