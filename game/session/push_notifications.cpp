/*
 * Registers the device for push notifications and reports the one that the player has opened.
 * RegisterNotification keeps the login response, which supplies the user ID and the endpoint for
 * both requests, and gets Firebase ready. OnInitialize then subscribes to tokens and messages. The
 * first token that isn't empty is posted to the server, and the first message goes to Track if the
 * player has opened it.
 */
#include "game/session/push_notifications.h"

#include "framework/logs/debugger.h"
#include "framework/platform/firebase_app_service.h"
#include "game/session/server_service.h"
#include "protocol/cmdDataLogin.pb.h"
#include "protocol/cmdDataPushNotification.pb.h"

namespace Engine {

namespace {

// Returns an empty string, and logs an error, if there is no value.
std::string TryGetKey(const std::string& key, const std::map<std::string, std::string>& data) {
    const auto found = data.find(key);
    if (found == data.end()) Debugger::LogError("[Service][PushNotification] TryGetKey failed, key is absent", key);
    else if (found->second.empty())
        Debugger::LogError("[Service][PushNotification] TryGetKey failed, value IsNullOrEmpty", key);
    // An absent key and an empty value look the same to the caller. Only the log tells them apart.
    return found == data.end() ? std::string() : found->second;
}

}  // namespace

void PushNotificationService::RegisterNotification(
    std::shared_ptr<const pellavo::LoginResponse> loginResponse, const ResultCallback& onComplete) {
    // Has to be stored before OnInitialize subscribes, because the token and message handlers read
    // it without a check. It must not be null.
    _loginResponse = std::move(loginResponse);
    const auto firebase = GetService<FirebaseAppService>();
    if (firebase->IsInitialized()) OnInitialize(true);
    else firebase->Initialize(WhileAlive([this](bool isUsable) { OnInitialize(isUsable); }));
    // Success is reported even if Firebase turns out to be unusable or the server refuses the
    // token, so a sign-in never fails because of notifications. The callback may be empty.
    if (onComplete) onComplete({});
}

void PushNotificationService::OnInitialize(bool isUsable) {
    if (!isUsable)
        return Debugger::LogError("[Service][PushNotification] Failed to Initialize", "firebase is not initialized");
    IFirebaseSdk& sdk = GetService<FirebaseAppService>()->Sdk();
    // Each sign-in subscribes anew, since the handlers end their own subscriptions after use.
    _tokenReceived = sdk.OnTokenReceived([this](const std::string& token) { OnTokenReceived(token); });
    _messageReceived = sdk.OnMessageReceived([this](const FirebaseMessage& message) {
        // Any first message ends the subscription, whether the player has opened it or not.
        _messageReceived.End();
        // Only report a notification that the player has opened, not one that arrived while they were playing.
        if (message.NotificationOpened) Track(message.Data);
    });
}

void PushNotificationService::OnTokenReceived(const std::string& token) {
    if (token.empty()) return Debugger::LogError("[Service][PushNotification] Android push notification token is null");
    Debugger::Log("[Service][PushNotification] a push token was received");
    // This comes after the check for an empty token, so an empty one leaves the subscription open
    // for the next.
    _tokenReceived.End();
    const auto server = GetService<ServerService>();
    // The client is restarting, and will request the token again.
    if (!server) return;
    pellavo::PushNotificationRegisterRequest request;
    request.set_userid(_loginResponse->userid());
    request.set_devicetoken(token);
    request.set_connecttype(server->GetConnectType());
    // The answer is only logged. A failed registration isn't repeated until RegisterNotification
    // is called again and a token arrives.
    server->Post<pellavo::PushNotificationRegisterResponse>(
        _loginResponse->notificationsendpoint() + "/push/subscribe", request, [](const Result<>& answer) {
            if (answer.Success()) Debugger::Log("[Service][PushNotification] Token registration success");
            else Debugger::LogError("[Service][PushNotification] Token registration failed", answer.ToString());
        });
}

void PushNotificationService::Track(const MessageData& data) {
    const auto server = GetService<ServerService>();
    pellavo::PushNotificationTrackRequest request;
    request.set_userid(_loginResponse->userid());
    request.set_connecttype(server->GetConnectType());
    auto& payload = *request.mutable_payload();
    // A missing value just leaves its field empty, and the report is still sent.
    payload.set_engkey(TryGetKey("engKey", data));
    payload.set_origin(TryGetKey("origin", data));
    payload.set_hri(TryGetKey("hri", data));
    // Raised before the report is posted, so the gift doesn't depend on the server's answer to it.
    // Without a key, nothing is raised.
    if (!payload.engkey().empty()) OnEngagementKeyReceived.Raise(payload.engkey());
    server->Post<pellavo::PushNotificationTrackResponse>(
        _loginResponse->notificationsendpoint() + "/push/track", request, [](const Result<>& answer) {
            if (answer.Success()) Debugger::Log("[Service][PushNotification] Track success");
            else Debugger::LogError("[Service][PushNotification] Track failed");
        });
}

}  // namespace Engine
