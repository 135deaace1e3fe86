/*
 * Brings Firebase up once and tells callers whether it can be used. The first Initialize call that
 * finds no answer yet posts the start to the loop. From there CheckDependencies, OnChecked and
 * TryAgain hand an attempt number round, beginning with 1, until Complete stores the result in
 * _outcome and answers the callbacks queued in _onInitialized. Calls made in the meantime only
 * join that queue, and later ones get the stored result.
 */
#include "framework/platform/firebase_app_service.h"

#include "framework/core/timer_service.h"
#include "framework/net/internet_connection_service.h"
#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/system/format.h"

namespace Foundation {

using stage::Format;

STAGE_REGISTER(FirebaseAppConfig);

namespace {

// Calls the callback. If it throws an exception, only logs that, so that the remaining callbacks are still called.
void Answer(const FirebaseAppService::Callback& callback, bool isUsable) {
    try {
        if (callback) callback(isUsable);
    } catch (...) {
        stage::LogCurrentException("[Service][FirebaseApp] Exception in initialization callback");
    }
}

}  // namespace

void FirebaseAppService::Initialize(Callback onComplete) {
    // Answers through the loop even though the result is already known. The posted function holds
    // its own copy of the callback, because it runs after this call has ended.
    const auto deliver = [&](bool isUsable) {
        stage::Get<stage::Loop>().Post(WhileAlive([onComplete, isUsable] { Answer(onComplete, isUsable); }));
    };
    if (!_sdk->HasGooglePlayServices()) {
        stage::LogWarning(
            "[Service][FirebaseApp] Google Play Services not available. Firebase is disabled on this device.");
        return deliver(false);
    }
    if (_outcome) return deliver(*_outcome);
    _onInitialized.push_back(std::move(onComplete));
    // The callback must be queued before this line: a second caller returns here and relies on the
    // start that is already running.
    if (std::exchange(_isStarted, true)) return;
    stage::Log("[Service][FirebaseApp] Starting Firebase internal initialization...");
    // Start in the next frame, so that nothing calls back before this function returns.
    stage::Get<stage::Loop>().Post(WhileAlive([this] {
        if (GetService<InternetConnectionService>()->GetConnectionSpeed() != ConnectionSpeed::None)
            return CheckDependencies(1);
        // Being offline isn't retried. The stored false also answers later calls, because
        // _isStarted stays set.
        stage::LogWarning(
            "[Service][FirebaseApp] No internet connection (Reachability=NotReachable). Skipping Firebase "
            "initialization.");
        Complete(false);
    }));
}

void FirebaseAppService::CheckDependencies(int attempt) {
    // MaxRetryCount includes the first attempt: with 3, attempts 1 to 3 ask the SDK and number 4
    // ends here. With 0, even attempt 1 fails without asking.
    if (attempt > GetConfig().MaxRetryCount) {
        stage::LogError(
            Format("[Service][FirebaseApp] Failed to initialize Firebase after {0} attempts. Final "
                   "Status={1}, AppIsNull={2}",
                GetConfig().MaxRetryCount, _status, !_app));
        return Complete(false);
    }
    stage::Log(Format("[Service][FirebaseApp] Checking Firebase dependencies (attempt {0}/{1})...", attempt,
        GetConfig().MaxRetryCount));
    try {
        _sdk->CheckAndFixDependencies(
            WhileAlive([this, attempt](DependencyStatus status) { OnChecked(attempt, status); }));
    } catch (...) {
        stage::LogCurrentException("[Service][FirebaseApp] Unexpected error during Firebase initialization");
        TryAgain(attempt);
    }
}

void FirebaseAppService::OnChecked(int attempt, DependencyStatus status) {
    _status = status;
    if (_status != DependencyStatus::Available) {
        stage::LogWarning(Format("[Service][FirebaseApp] Firebase dependencies not available: {0}", _status));
        return TryAgain(attempt);
    }
    _app = _sdk->DefaultInstance();
    // Available dependencies aren't enough: without an app that has both ids, the attempt counts
    // as failed.
    if (_app && !_app->ProjectId.empty() && !_app->AppId.empty()) {
        stage::Log(Format("[Service][FirebaseApp] Firebase initialized. App: {0}, ProjectId: {1}, AppId: {2}",
            _app->Name, _app->ProjectId, _app->AppId));
        return Complete(true);
    }
    if (!_app)
        stage::LogError(
            "[Service][FirebaseApp] FirebaseApp.DefaultInstance is null after successful dependency check.");
    else
        stage::LogError(
            Format("[Service][FirebaseApp] FirebaseApp.Options is missing required fields. ProjectId={0}, AppId={1}",
                _app->ProjectId, _app->AppId));
    TryAgain(attempt);
}

void FirebaseAppService::TryAgain(int attempt) {
    // After the last attempt, don't wait: CheckDependencies then only reports the failure.
    if (attempt >= GetConfig().MaxRetryCount) return CheckDependencies(attempt + 1);
    stage::LogWarning(Format("[Service][FirebaseApp] Retry scheduled in {0} seconds (attempt {1}/{2}).",
        GetConfig().RetryDelaySeconds, attempt, GetConfig().MaxRetryCount));
    // With the default 3 attempts and 2 seconds, only attempts 1 and 2 get here, so the waits add
    // up to 4 seconds.
    GetTimerService()->StartTimer(GetConfig().RetryDelaySeconds,
        WhileAlive([this, attempt] { CheckDependencies(attempt + 1); }), TimeMode::RealTime);
}

void FirebaseAppService::Complete(bool isUsable) {
    // Set this before answering: a callback that calls Initialize again then gets the stored
    // result, instead of joining a queue that nobody would answer any more.
    _outcome = isUsable;
    for (const Callback& callback : std::exchange(_onInitialized, {})) Answer(callback, isUsable);
}

}  // namespace Foundation
