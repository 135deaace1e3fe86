// Sends each new log entry to another developer's machine, where `nc -klu 9000` shows it.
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

    // If the address or the port is invalid, logs an error and sends nothing.
    void StartConnection();
    void CloseConnection();
    // Sets the address for the next StartConnection. Doesn't change an open connection.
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
