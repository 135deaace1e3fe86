/*
 * Sends log messages as datagrams to an address that comes from the configuration, from the page
 * or from the selected developer. StartConnection opens the client and then subscribes to the
 * logger, and CloseConnection undoes this in reverse. Changes of the settings and of the
 * connection are announced by separate events.
 */
#include "game/tools/udp_logger_service.h"

#include "framework/logs/debugger.h"
#include "framework/logs/logger_service.h"
#include "game/tools/back_office_users_service.h"
#include "stage/net/datagrams.h"
#include "stage/system/format.h"

namespace Engine {

STAGE_REGISTER(UDPServiceConfig);

namespace {

constexpr int HighestPort = 65535;

// Replaces each non-ASCII character with "?".
std::string ToAscii(std::string_view text) {
    std::string ascii;
    for (const char c : text) {
        const auto byte = static_cast<unsigned char>(c);
        // In UTF-8, a byte from 0xC0 starts a longer character, and the bytes from 0x80 to 0xBF
        // continue it. Only the first gives a "?", so a two-byte character becomes one "?" and not
        // two.
        if (byte < 0x80) ascii += c;
        else if (byte >= 0xC0) ascii += '?';
    }
    return ascii;
}

}  // namespace

UDPLoggerService::UDPLoggerService() = default;
UDPLoggerService::~UDPLoggerService() = default;

void UDPLoggerService::Initialize() {
    _ipAddress = GetConfig().DefaultIPAddress;
    _port = GetConfig().DefaultPort;
    Keep(GetServiceResolver()->Require<BackOfficeUsersService>()->OnUserSelected.Subscribe(
        [this](const BackOfficeUser& user) {
            // Close first, so that the log doesn't go on to the previous developer. The new
            // connection has to be started separately.
            CloseConnection();
            SetSettings(user.IPAddress, user.Port);
        }));
}

void UDPLoggerService::StartConnection() {
    if (IsActive() || !IsEnabled())
        return Debugger::LogError(stage::Format(
            "Can't start UDP connection - service enabled: {0} is connection active: {1}", IsEnabled(), IsActive()));
    try {
        // Thrown inside the try block, so that a wrong port is reported in the same way as a
        // failure to create the client.
        if (_port < 1 || _port > HighestPort)
            throw std::runtime_error("the port must be from 1 to " + std::to_string(HighestPort));
        _udpClient = std::make_unique<stage::Datagrams>(_ipAddress, _port);
    } catch (const std::exception& error) {
        return Debugger::LogError("[Tools][UDP] logs can't be sent to this address",
            stage::Format("{0}, port {1}: {2}", _ipAddress, _port, error.what()));
    }
    const auto logger = GetService<LoggerService>();
    // Uses _udpClient without a check, so the subscriptions may exist only while the client does.
    const auto send = [this](const LogMessage& log) { _udpClient->Send(FormatLogData(log)); };
    _logs += logger->OnLogReceivedEvent.Subscribe(send);
    _logs += logger->OnLogErrorReceivedEvent.Subscribe(send);
    _logs += logger->OnLogExceptionReceivedEvent.Subscribe(send);
    OnConnectionStatusUpdated.Raise();
}

void UDPLoggerService::CloseConnection() {
    if (!IsActive()) return;
    // End the subscriptions before the client is destroyed, because their handler sends through
    // it.
    _logs.End();
    _udpClient.reset();
    OnConnectionStatusUpdated.Raise();
}

// An open connection keeps the address it was created with. The new settings count from the next
// StartConnection.
void UDPLoggerService::SetSettings(std::string ipAddress, int port) {
    _ipAddress = std::move(ipAddress);
    _port = port;
    OnSettingsUpdated.Raise();
}

std::string UDPLoggerService::FormatLogData(const LogMessage& log) {
    std::string text(LoggerService::GetLogTypeName(log.Type));
    text += "\n~\n" + std::string(log.Text) + "\n";
    for (const std::string_view more : {log.MetaData, log.Stack})
        if (!more.empty()) text += std::string(more) + "\n";
    // Converted last, so that the metadata and the stack are covered, too.
    return ToAscii(text);
}

}  // namespace Engine
