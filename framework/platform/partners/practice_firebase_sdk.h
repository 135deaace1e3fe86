/*
 * Declares the Firebase partner that works through the practice server. Messages go out over one
 * connection, and the answers to token and notification requests return through two events, which
 * outlast the single call that subscribes to them.
 */
#pragma once

#include "framework/platform/partners/firebase_sdk.h"
#include "framework/platform/partners/practice_connection.h"

namespace Foundation {

class PracticeFirebaseSdk final : public IFirebaseSdk {
public:
    // Sends the report of an earlier crash, if there is one.
    explicit PracticeFirebaseSdk(std::string address);

    bool HasGooglePlayServices() const override { return true; }
    void CheckAndFixDependencies(std::function<void(DependencyStatus status)> onChecked) override;
    std::optional<FirebaseApp> DefaultInstance() const override;
    void Log(const std::string& text) override;
    // The user goes into the crash notes, not to the server. The id "42" adds the line "user 42";
    // the line break is needed because Log adds none.
    void SetUserId(const std::string& userId) override { Log("user " + userId + "\n"); }
    void LogEvent(const std::string& name, const Parameters& parameters) override;
    stage::Subscription OnTokenReceived(std::function<void(const std::string& token)> listener) override;
    stage::Subscription OnMessageReceived(std::function<void(const FirebaseMessage& message)> listener) override;

private:
    void SendEarlierCrash();

    PracticeConnection _connection;
    stage::Event<const std::string&> _onTokenReceived;
    stage::Event<const FirebaseMessage&> _onMessageReceived;
};

}  // namespace Foundation
