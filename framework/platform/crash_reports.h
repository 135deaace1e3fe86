// Adds the player's id to crash reports, and the client's log if the configuration allows it.
#pragma once

#include <memory>
#include <string>

#include "framework/core/base_service.h"

namespace Foundation {

class FirebaseAppService;

class FirebaseCrashlyticsConfig final : public BaseCommonServiceConfig {
public:
    // Whether crash reports contain the end of the client's log.
    bool SendClientLogs = false;
    STAGE_DESCRIBE(FirebaseCrashlyticsConfig, (BaseCommonServiceConfig), SendClientLogs)
};

class FirebaseCrashlyticsService final : public BaseService<FirebaseCrashlyticsConfig> {
public:
    // Adds the player's id to crash reports, immediately or as soon as Firebase has started.
    void SetCrashlyticsUserId(const std::string& userId);
    bool HasUserId() const { return !_identifier.empty(); }

private:
    void Initialize() override;
    void OnFirebaseReady(bool isUsable);
    void RegisterLogs();
    void ApplyUserId() const;

    std::shared_ptr<FirebaseAppService> _firebaseAppService;
    std::string _identifier;
};

}  // namespace Foundation
