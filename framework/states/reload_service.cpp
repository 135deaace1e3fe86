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
    // One that broke in the device's sleep says so before the next update, and would already try to come back by then.
    if (const auto socket = GetSocketService())
        Keep(socket->OnConnectionStatusChange.Subscribe([this](const auto&) { Update(0); }));
}

void ReloadService::Update(double deltaTime) {
    // Frames leave out what the device has slept through. Whoever wakes it with a key has been away all the same.
    const double now = stage::Get<stage::Clock>().RealTime();
    const bool hasSlept = now - std::exchange(_lastAwakeSeconds, now) >= GetConfig().AfkTimeoutSeconds;
    _afkTimerSeconds += deltaTime;
    const auto& input = stage::Get<stage::Input>();
    if (input.AnyKeyHeld() || input.AnyKeyPressed() || !input.TypedText().empty() || !input.Touches().empty()) {
        _afkTimerSeconds = 0;
        _lastFocusChangedTimeSeconds.reset();
    }
    if (!hasSlept && _afkTimerSeconds < GetConfig().AfkTimeoutSeconds) return;
    const auto socket = GetSocketService();
    // Who idles before he signs in has no connection to lose, and the one he gets must be able to come back.
    const bool isOnline = socket && socket->ConnectionStatus() != SocketConnectionStatus::NotInitialized;
    if (isOnline && !socket->ForcedDisconnect()) socket->ForceDisconnect("User is AFK", SocketDisconnectType::AFK);
}

void ReloadService::OnFocus(bool hasFocus) {
    const double now = stage::Get<stage::Clock>().RealTime();
    if (hasFocus && _lastFocusChangedTimeSeconds &&
        now - *_lastFocusChangedTimeSeconds >= GetConfig().AfkTimeoutSeconds) {
        // Nobody needs to hear of a lost connection besides.
        _lastAwakeSeconds = now;
        return Client::RestartApplication("Restart after focus change");
    }
    _lastFocusChangedTimeSeconds = now;
    _afkTimerSeconds = 0;
}

}  // namespace Foundation
