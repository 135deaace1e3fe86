// Sends each log line to a colleague's machine as it is written: `nc -klu 9000` shows them there.
#pragma once

#include <memory>
#include <string>

#include "framework/core/base_service.h"
#include "stage/core/event.h"

namespace Foundation {
struct LogMessage;
}
namespace stage {
class Datagrams;
}

namespace Engine {

class UDPServiceConfig final : public BaseServiceConfig {
public:
    std::string DefaultIPAddress = "127.0.0.1";
    int DefaultPort = 9000;
    STAGE_DESCRIBE(UDPServiceConfig, (BaseServiceConfig), DefaultIPAddress, DefaultPort)
};

class UDPLoggerService final : public BaseService<UDPServiceConfig> {
public:
    UDPLoggerService();
    ~UDPLoggerService() override;

    stage::Event<> OnConnectionStatusUpdated;
    stage::Event<> OnSettingsUpdated;

    const std::string& IPAddress() const { return _ipAddress; }
    int Port() const { return _port; }
    bool IsActive() const { return _udpClient != nullptr; }

    // An address or port that makes no sense is an error in the log, and nothing is sent.
    void StartConnection();
    void CloseConnection();
    // For the next StartConnection: one that is open keeps its address.
    void SetSettings(std::string ipAddress, int port);

private:
    void Initialize() override;
    void OnDispose() override { CloseConnection(); }
    static std::string FormatLogData(const Foundation::LogMessage& log);

    std::string _ipAddress;
    int _port = 0;
    std::unique_ptr<stage::Datagrams> _udpClient;
    stage::Subscriptions _logs;
};

}  // namespace Engine
