// Disconnects a player who hasn't used the game for a while. An alert then offers to restart the client. If the game's
// window was hidden, the client restarts by itself when the window is visible again.
#pragma once

#include <optional>

#include "framework/core/base_service.h"

namespace Foundation {

class ReloadServiceConfig final : public BaseCommonServiceConfig {
public:
    int AfkTimeoutSeconds = 900;
    STAGE_DESCRIBE(ReloadServiceConfig, (BaseCommonServiceConfig), AfkTimeoutSeconds)
};

class ReloadService final : public BaseService<ReloadServiceConfig> {
private:
    void Initialize() override;
    void Update(double deltaTime);
    void OnFocus(bool hasFocus);

    // Game time since the last input or change of focus.
    double _afkTimerSeconds = 0;
    // Real time of the last frame.
    double _lastAwakeSeconds = 0;
    // Real time of the last change of focus. Nullopt if there has been input since then.
    std::optional<double> _lastFocusChangedTimeSeconds;
};

}  // namespace Foundation
