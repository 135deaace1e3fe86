// Regularly checks whether the device can reach the internet, and how fast the connection is.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/core/base_service.h"
#include "framework/core/result.h"
#include "framework/core/timer_service.h"
#include "stage/net/web_request.h"

namespace Foundation {

enum class ConnectionSpeed { NotInitialized, None, Slow, Stable };
BOOST_DESCRIBE_ENUM(ConnectionSpeed, NotInitialized, None, Slow, Stable)

class InternetConnectionConfig final : public BaseCommonServiceConfig {
public:
    std::string _dns;
    // Whether to skip the checks. The connection then always counts as stable.
    bool DebugBlockConnectionCheck = true;
    // The next three values are in milliseconds.
    int TimeoutInterval = 5000;
    int ConnectionSpeedThreshold = 0;
    int ConnectionCheckInterval = 0;
    // How many of the latest answers are used for the average time.
    int PingMaxIterations = 0;
    // How many failures in a row are tolerated before the connection counts as lost.
    int DisconnectionTreshold = 0;
    STAGE_DESCRIBE(InternetConnectionConfig, (BaseCommonServiceConfig), _dns, DebugBlockConnectionCheck,
        TimeoutInterval, ConnectionSpeedThreshold, ConnectionCheckInterval, PingMaxIterations, DisconnectionTreshold)
};

class InternetConnectionService final : public BaseService<InternetConnectionConfig> {
public:
    stage::Event<ConnectionSpeed> OnConnectionSpeedChange;

    ConnectionSpeed GetConnectionSpeed() const { return _connectionSpeed; }
    bool IsConnected() const {
        return _connectionSpeed == ConnectionSpeed::Slow || _connectionSpeed == ConnectionSpeed::Stable;
    }
    // Called once, when all services have started.
    void InitializeConnectionCheck();
    // Calls back with a failure if there is no internet connection. Waits until this is known.
    void CheckConnection(ResultCallback callback);

private:
    void DisposeOwned() override;
    void CheckInternetConnection();
    void OnAnswer();
    void OnFailure();
    void UpdateConnectionStatus(ConnectionSpeed speed);
    Result<> Outcome() const;

    ConnectionSpeed _connectionSpeed = ConnectionSpeed::NotInitialized;
    std::unique_ptr<stage::WebRequest> _probe;
    double _probeStart = 0;
    std::vector<int> _pingTimes;
    std::size_t _pingIndex = 0;
    int _disconnectionCount = 0;
    TimerPtr _checkInterval;
    std::vector<ResultCallback> _onNextConnectionResult;
};

}  // namespace Foundation
