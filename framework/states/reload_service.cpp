#include "framework/states/reload_service.h"

#include "framework/core/client.h"
#include "framework/core/mono_service.h"
#include "framework/core/socket_service.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/widgets/input.h"

namespace Foundation {

STAGE_REGISTER(ReloadServiceConfig);

void ReloadService::Initialize() {
    const auto mono = GetMonoService();
    if (!mono) return;
    _lastAwakeSeconds = stage::Get<stage::Clock>().RealTime();
    Keep(mono->OnUpdate.Subscribe([this](double deltaTime) { Update(deltaTime); }));
    Keep(mono->OnApplicationFocusEvent.Subscribe([this](bool hasFocus) { OnFocus(hasFocus); }));
    // When the device wakes up, the connection may be broken, and the client starts to reconnect before the next
    // OnUpdate. So check here as well whether the player was away for too long.
    if (const auto socket = GetSocketService())
        Keep(socket->OnConnectionStatusChange.Subscribe([this](const auto&) { Update(0); }));
}

void ReloadService::Update(double deltaTime) {
    // Game time doesn't include the time during which the device was asleep, so check real time as well. Otherwise, a
    // player who wakes the device with a key press would not count as away.
    const double now = stage::Get<stage::Clock>().RealTime();
    const bool wasSuspended = now - std::exchange(_lastAwakeSeconds, now) >= GetConfig().AfkTimeoutSeconds;
    _afkTimerSeconds += deltaTime;
    const auto& input = stage::Get<stage::Input>();
    if (input.AnyKeyHeld() || input.AnyKeyPressed() || !input.TypedText().empty() || !input.Touches().empty()) {
        _afkTimerSeconds = 0;
        _lastFocusChangedTimeSeconds.reset();
    }
    if (!wasSuspended && _afkTimerSeconds < GetConfig().AfkTimeoutSeconds) return;
    const auto socket = GetSocketService();
    // Don't call ForceDisconnect before the player has signed in: there is no connection yet, and a later one would
    // never reconnect after an interruption.
    const bool isOnline = socket && socket->ConnectionStatus() != SocketConnectionStatus::NotInitialized;
    if (isOnline && !socket->ForcedDisconnect()) socket->ForceDisconnect("User is AFK", SocketDisconnectType::AFK);
}

void ReloadService::OnFocus(bool hasFocus) {
    const double now = stage::Get<stage::Clock>().RealTime();
    if (hasFocus && _lastFocusChangedTimeSeconds &&
        now - *_lastFocusChangedTimeSeconds >= GetConfig().AfkTimeoutSeconds) {
        // Keep Update from noticing the player's absence as well: it would disconnect the player and show an alert.
        _lastAwakeSeconds = now;
        return Client::RestartApplication("Restart after focus change");
    }
    _lastFocusChangedTimeSeconds = now;
    _afkTimerSeconds = 0;
}

}  // namespace Foundation
