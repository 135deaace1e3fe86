/*
 * Takes the game from the login answer to the point where the lobby can open. On entry the state
 * reads the login data, and stops early with a message if the server is under maintenance or
 * demands an update. Otherwise it puts the step lists from steps.cpp, the socket connection and
 * the wait for the asset bundles into one queue, and reports that queue's result when it ends.
 * `_proceedToLobby` links the two halves: the end of the queue sets it, and OnStateReady changes
 * the state only if it is set.
 */
#include "game/shell/initialize_connection_state.h"

#include "framework/assets/asset_delivery.h"
#include "framework/core/ab_testing_service.h"
#include "framework/core/client.h"
#include "framework/logs/debugger.h"
#include "framework/platform/device_service.h"
#include "framework/states/fsm.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "game/player/user_level_feature.h"
#include "game/recovery/pending_maintenance_feature.h"
#include "game/round/board_feature.h"
#include "game/session/bingo_analytics.h"
#include "game/session/login_feature.h"
#include "game/session/preloader_feature.h"
#include "game/session/server_service.h"
#include "game/session/state_ids.h"
#include "game/shell/steps.h"
#include "protocol/cmdDataLogin.pb.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"

namespace Engine {

namespace {

constexpr int ProgressOfConnection = 25;
// Only a limit for logging: a longer wait is reported as an error once it is over, but no timer
// cuts it short.
constexpr double TimeoutSeconds = 60;

}  // namespace

void InitializeConnectionState::OnStateEnter(ResultCallback onComplete) {
    const auto preloader = GetFeature<PreLoaderFeature>();
    preloader->DisplayLoadingProgressText("Shuffling Bingo Cards...");
    // Kept in a member because SocketConnect reads the endpoint and the tokens later, when the
    // queue gets to it.
    _loginResponse = GetFeature<LoginFeature>()->LoginData();

    // During maintenance, or if the game needs an update, show a message and don't go on to the lobby.
    if (_loginResponse->maintenance()) {
        // Both early exits complete without an error but don't set `_proceedToLobby`, so the
        // player stays at the message.
        ShowMaintenance();
        return onComplete({});
    }
    if (_loginResponse->forceupdate()) {
        AskForUpdate();
        return onComplete({});
    }
    const auto& flags = _loginResponse->featureflags();
    // Hand over the flags before the queue runs, so that its steps already find them.
    GetService<ABTestingService>()->InitFlags({flags.begin(), flags.end()});

    OperationsQueue queue;
    queue.EnableLogs();
    AddSteps(queue, LoadContent, GetServiceResolver());
    // Connect while the last images are loading.
    queue.And([this](ResultCallback done) { SocketConnect(std::move(done)); }).And([this](ResultCallback done) {
        WaitForAssetBundles(done);
    });
    AddSteps(queue.Branch("Socket Initialization"), SocketInitialization, GetServiceResolver());
    AddSteps(queue.Branch("Initialize pre-features"), InitializePreFeatures, GetServiceResolver());
    AddSteps(queue.Branch("Fetch Features"), FetchFeatures, GetServiceResolver());
    queue.Finally([this, onComplete = std::move(onComplete)](const Result<>& result) {
        // Show all bingo cards of a beginner at the same time, unless the player has changed this setting. Don't do
        // this if a step has failed, because the player's level may be unknown then.
        const auto board = GetFeature<BoardFeature>();
        // The success check comes first, so the level isn't even read after a failure. A player of
        // level 1 whose setting is still Default gets Enable; at level 2, or with a setting
        // already chosen, nothing changes.
        if (result.Success() && GetFeature<UserLevelFeature>()->Userlevel() <= 1 &&
            board->OneRowSettings() == OneRowSettings::Default)
            board->SetOneRowSettings(OneRowSettings::Enable);
        // Set this before calling `onComplete`, because OnStateReady depends on it and may run as
        // a consequence of that call.
        _proceedToLobby = true;
        onComplete(result);
    });
    // Attach the progress display before Run, so that it also sees the first steps.
    preloader->TrackOperationQueueProgress(queue, ProgressOfConnection);
    queue.Run("Initialize Connection state");
}

void InitializeConnectionState::OnStateReady(const Result<>&) {
    if (_proceedToLobby) Fsm()->PerformTransition(StateTransitionId::ToLobby);
}

// Closing the alert restarts the application, whatever its result, so a player who tries again
// goes through the login anew.
void InitializeConnectionState::ShowMaintenance() {
    GetFeature<PendingMaintenanceFeature>()->IsAllowedToShowPopup = false;
    GetService<ISystemAlertsService>()->ShowAlertMessage(AlertInfo{.ResourceName = "UnderMaintenanceAlert"},
        [](const Result<>&) { Client::RestartApplication("Maintenance - try again"); });
    GetFeature<PreLoaderFeature>()->DisplayLoadingProgressText("Server under maintenance");
}

void InitializeConnectionState::AskForUpdate() {
    GetService<ISystemAlertsService>()->ShowAlertMessage("Howdy Driver!",
        "Update is available!\nPlease update your game.", "Update",
        [device = GetService<DeviceService>()](const Result<>&) { device->OpenAppStore(); });
    GetFeature<PreLoaderFeature>()->DisplayLoadingProgressText("Application update needed");
}

void InitializeConnectionState::SocketConnect(ResultCallback onComplete) {
    GetService<ServerService>()->Connect(_loginResponse->serverendpoint(), _loginResponse->jwt(),
        _loginResponse->longlivedtoken(), std::move(onComplete));
}

// Emits `intent` first and then exactly one of `completed` or `failed` per answer. The step ends
// at once if the service has already settled, otherwise when it announces its initialization.
void InitializeConnectionState::WaitForAssetBundles(const ResultCallback& onComplete) {
    using States = IAssetBundlesService::InitializationStates;
    // The cast isn't checked at run time: it relies on the registered service being an
    // AssetBundlesService.
    const auto assets = std::static_pointer_cast<AssetBundlesService>(GetAssetBundlesService());
    // Don't capture a shared pointer: the service holds this callback, and would keep itself alive.
    const auto report = [this, service = assets.get()](EventCategory category) {
        // Read these only now: the manifest may have arrived while this state was waiting.
        GetService<BingoAnalyticsService>()->Emit(EventName::abs_initialization, category,
            {{"abs_hash", service->BundleManifestHash()},
                {"abs_build_id", std::to_string(service->BundleManifestBuildId())}});
    };
    const auto answer = [report, onComplete, service = assets.get()] {
        // Success is the only good state; any other one at this moment fails the step.
        const bool isReady = service->InitializationState() == States::Success;
        report(isReady ? EventCategory::completed : EventCategory::failed);
        onComplete(isReady ? Result<>() : Result<>::Failure("Waiting for ABS - failed to initialize service"));
    };
    report(EventCategory::intent);
    // Without this check, a service that finished earlier could leave the step waiting for an
    // event that has already passed.
    if (assets->InitializationState() != States::Pending) return answer();
    const double begin = stage::Get<stage::Clock>().Time();
    Keep(assets->OnServiceInitialized.Subscribe([answer, begin] {
        const double seconds = stage::Get<stage::Clock>().Time() - begin;
        // The time counts from the start of this wait, not from the start of the service. After 75
        // seconds, for example, the error is logged, and the step still succeeds if the service's
        // state is Success.
        if (seconds > TimeoutSeconds)
            Debugger::LogError(
                "[State][Initialization] WaitForAssetBundles, OnServiceInitialized", std::to_string(seconds));
        answer();
    }));
}

}  // namespace Engine
