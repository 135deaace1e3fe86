// The interface to Firebase, which collects crash reports, counts events and delivers notifications. It calls back on
// the main thread, and never before the called function has returned.
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <variant>
#include <vector>

#include "framework/engine.h"
#include "stage/core/enum.h"
#include "stage/core/event.h"

namespace Foundation {

enum class DependencyStatus {
    Available,
    UnavailableDisabled,
    UnavailableInvalid,
    UnavailableMissing,
    UnavailablePermission,
    UnavailableUpdaterequired,
    UnavailableUpdating,
    UnavailableOther
};
BOOST_DESCRIBE_ENUM(DependencyStatus, Available, UnavailableDisabled, UnavailableInvalid, UnavailableMissing,
    UnavailablePermission, UnavailableUpdaterequired, UnavailableUpdating, UnavailableOther)

struct FirebaseApp {
    std::string Name, ProjectId, AppId;
};

struct FirebaseMessage {
    // Whether the player has opened the game with this notification.
    bool NotificationOpened = false;
    std::map<std::string, std::string> Data;
};

class IFirebaseSdk {
public:
    using Parameters = std::vector<std::pair<std::string, std::variant<std::string, double>>>;

    virtual ~IFirebaseSdk() = default;

    // Whether the device has the services that Firebase depends on.
    virtual bool HasGooglePlayServices() const = 0;
    virtual void CheckAndFixDependencies(std::function<void(DependencyStatus status)> onChecked) = 0;
    virtual std::optional<FirebaseApp> DefaultInstance() const = 0;

    // Adds a text to the report that is sent if the program crashes.
    virtual void Log(const std::string& text) = 0;
    virtual void SetUserId(const std::string& userId) = 0;

    virtual void LogEvent(const std::string& name, const Parameters& parameters) = 0;

    // These functions subscribe to the device's token for notifications, and to notifications. If there already is a
    // token, or a notification that opened the game, a new listener receives it as well. That notification is only
    // passed on once.
    virtual stage::Subscription OnTokenReceived(std::function<void(const std::string& token)> listener) = 0;
    virtual stage::Subscription OnMessageReceived(std::function<void(const FirebaseMessage& message)> listener) = 0;
};

class MissingFirebaseSdk final : public IFirebaseSdk {
public:
    bool HasGooglePlayServices() const override { return false; }
    void CheckAndFixDependencies(std::function<void(DependencyStatus)>) override {}
    std::optional<FirebaseApp> DefaultInstance() const override { return std::nullopt; }
    void Log(const std::string&) override {}
    void SetUserId(const std::string&) override {}
    void LogEvent(const std::string&, const Parameters&) override {}
    stage::Subscription OnTokenReceived(std::function<void(const std::string&)>) override { return {}; }
    stage::Subscription OnMessageReceived(std::function<void(const FirebaseMessage&)>) override { return {}; }
};

}  // namespace Foundation
