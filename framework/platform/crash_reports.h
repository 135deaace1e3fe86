// What the game was doing, for those who read reports of crashes.
#pragma once

#include <memory>
#include <string>

#include "framework/core/base_service.h"

namespace Foundation {

class FirebaseAppService;

class FirebaseCrashlyticsConfig final : public BaseCommonServiceConfig {
public:
    // Reports have the end of the log.
    bool SendClientLogs = false;
    STAGE_DESCRIBE(FirebaseCrashlyticsConfig, (BaseCommonServiceConfig), SendClientLogs)
};

class FirebaseCrashlyticsService final : public BaseService<FirebaseCrashlyticsConfig> {
public:
    // Known from the next sign-in on.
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
