// The partner who keeps crash reports, counts events and brings notifications to the device. It answers on the main
// thread, and never inside the call that asked.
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
    // It came while the game was closed, and the player opened the game by it.
    bool NotificationOpened = false;
    std::map<std::string, std::string> Data;
};

class IFirebaseSdk {
public:
    using Parameters = std::vector<std::pair<std::string, std::variant<std::string, double>>>;

    virtual ~IFirebaseSdk() = default;

    // Whether the device has what all of this stands on.
    virtual bool HasGooglePlayServices() const = 0;
    virtual void CheckAndFixDependencies(std::function<void(DependencyStatus status)> onChecked) = 0;
    virtual std::optional<FirebaseApp> DefaultInstance() const = 0;

    // For the report, should the program crash.
    virtual void Log(const std::string& text) = 0;
    virtual void SetUserId(const std::string& userId) = 0;

    virtual void LogEvent(const std::string& name, const Parameters& parameters) = 0;

    // The device's address for notifications, and what came to it. Whoever listens is told what there is already.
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
