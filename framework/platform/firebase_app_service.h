// Starts Firebase, the partner for crash reports and notifications. It is started once, when it is first needed.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "framework/core/base_service.h"
#include "framework/platform/partners/firebase_sdk.h"

namespace Foundation {

class FirebaseAppConfig final : public BaseCommonServiceConfig {
public:
    int MaxRetryCount = 3;
    float RetryDelaySeconds = 2;
    STAGE_DESCRIBE(FirebaseAppConfig, (BaseCommonServiceConfig), MaxRetryCount, RetryDelaySeconds)
};

class FirebaseAppService final : public BaseService<FirebaseAppConfig> {
public:
    using Callback = std::function<void(bool isUsable)>;

    explicit FirebaseAppService(std::shared_ptr<IFirebaseSdk> sdk = std::make_shared<MissingFirebaseSdk>())
        : _sdk(std::move(sdk)) {}

    // Starts Firebase unless it has been started. Never calls back before this function returns.
    void Initialize(Callback onComplete);
    // Whether the start has ended, successfully or not.
    bool IsInitialized() const { return _outcome.has_value(); }

    IFirebaseSdk& Sdk() const { return *_sdk; }
    // Returns the game's name and ids at Firebase. Nullopt until Firebase has started.
    const std::optional<FirebaseApp>& App() const { return _app; }
    DependencyStatus Status() const { return _status; }

private:
    using BaseService::Initialize;
    void OnDispose() override { _onInitialized.clear(); }

    void CheckDependencies(int attempt);
    void OnChecked(int attempt, DependencyStatus status);
    void TryAgain(int attempt);
    void Complete(bool isUsable);

    const std::shared_ptr<IFirebaseSdk> _sdk;
    std::optional<FirebaseApp> _app;
    DependencyStatus _status = DependencyStatus::UnavailableOther;
    bool _isStarted = false;
    std::optional<bool> _outcome;
    std::vector<Callback> _onInitialized;
};

}  // namespace Foundation
