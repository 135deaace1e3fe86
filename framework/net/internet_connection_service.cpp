/*
 * Measures the connection by sending a HEAD request at a fixed interval and timing the answer.
 * OnAnswer and OnFailure turn the outcome into a speed, and UpdateConnectionStatus stores it,
 * raises the event and serves the callbacks that CheckConnection has queued.
 * InitializeConnectionCheck must run before a check, because it gives `_pingTimes` the size that
 * OnAnswer divides by.
 */
#include "framework/net/internet_connection_service.h"

#include <numeric>

#include "framework/net/bootstrap_loader.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/net/web_request.h"

namespace Foundation {

STAGE_REGISTER(InternetConnectionConfig);

void InternetConnectionService::InitializeConnectionCheck() {
    if (GetConfig().DebugBlockConnectionCheck) return UpdateConnectionStatus(ConnectionSpeed::Stable);
    // At least one slot, or OnAnswer would divide by zero. Unused slots count as 0: with four
    // slots, a first answer after 200 ms gives an average of 50.
    _pingTimes.assign(static_cast<std::size_t>(std::max(GetConfig().PingMaxIterations, 1)), 0);
    CheckInternetConnection();
    _checkInterval = GetTimerService()->StartRecurringTimerMs(std::max(GetConfig().ConnectionCheckInterval, 100),
        WhileAlive([this] { CheckInternetConnection(); }), false, {}, TimeMode::RealTime);
}

void InternetConnectionService::DisposeOwned() {
    if (_checkInterval) _checkInterval->StopTimer();
    _probe.reset();
    // Drop the callbacks: they may keep this service alive.
    _onNextConnectionResult.clear();
    BaseService::DisposeOwned();
}

void InternetConnectionService::CheckInternetConnection() {
    // If an earlier check is still running, this cancels it, and its result is ignored.
    _probe = std::make_unique<stage::WebRequest>(BootstrapLoader::RebaseToAssets(GetConfig()._dns), "HEAD");
    _probe->SetTimeout(GetConfig().TimeoutInterval * 0.001);
    _probeStart = stage::Get<stage::Clock>().RealTime();
    _probe->Send(WhileAlive([this] {
        // Any answer proves that there is a connection, even an error.
        const bool isReached = _probe->Status() > 0;
        std::exchange(_probe, nullptr).reset();
        isReached ? OnAnswer() : OnFailure();
    }));
}

void InternetConnectionService::OnAnswer() {
    _disconnectionCount = 0;
    _pingTimes[_pingIndex] = static_cast<int>((stage::Get<stage::Clock>().RealTime() - _probeStart) * 1000);
    _pingIndex = (_pingIndex + 1) % _pingTimes.size();
    // With 100, 200, 300 and 0 ms, the average is 600 / 4 = 150. An average equal to the threshold
    // already counts as slow.
    const int average = std::accumulate(_pingTimes.begin(), _pingTimes.end(), 0) / static_cast<int>(_pingTimes.size());
    UpdateConnectionStatus(
        average < GetConfig().ConnectionSpeedThreshold ? ConnectionSpeed::Stable : ConnectionSpeed::Slow);
}

void InternetConnectionService::OnFailure() {
    // With a tolerance of 2, the third failure in a row sets None. Until then the old speed stays,
    // and queued callbacks keep waiting.
    if (++_disconnectionCount > GetConfig().DisconnectionTreshold) UpdateConnectionStatus(ConnectionSpeed::None);
}

Result<> InternetConnectionService::Outcome() const {
    return _connectionSpeed == ConnectionSpeed::None ? Result<>::Failure("No connection") : Result<>();
}

void InternetConnectionService::UpdateConnectionStatus(ConnectionSpeed speed) {
    // Leaving early strands no callback: they are queued only while the speed is NotInitialized,
    // and the first update always changes that.
    if (speed == _connectionSpeed) return;
    _connectionSpeed = speed;
    OnConnectionSpeedChange.Raise(speed);
    for (const ResultCallback& callback : std::exchange(_onNextConnectionResult, {})) callback(Outcome());
}

void InternetConnectionService::CheckConnection(ResultCallback callback) {
    const bool isUnknown =
        _connectionSpeed == ConnectionSpeed::NotInitialized && !GetConfig().DebugBlockConnectionCheck;
    if (isUnknown) _onNextConnectionResult.push_back(std::move(callback));
    else if (callback) callback(Outcome());
}

}  // namespace Foundation
