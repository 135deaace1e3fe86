// Lets the back button close what is in front. Popups and other parts of the game register as listeners. When the
// player presses the button, the listeners are called one after another, newer popups first, until one of them handles
// the press.
//
//     backHandle->Register(*this, BackHandlePriority::Popup);
#pragma once

#include <concepts>
#include <memory>
#include <vector>

#include "framework/core/base_service.h"
#include "framework/core/platform_type.h"

namespace Foundation {

// Listeners are called in this order.
enum class BackHandlePriority { API, Popup, FSM };
BOOST_DESCRIBE_ENUM(BackHandlePriority, API, Popup, FSM)

enum class BackHandleResult { Skipped, Handled };

class IBackHandleFeatureListener {
public:
    virtual ~IBackHandleFeatureListener() = default;
    virtual BackHandleResult OnBackButtonPressed() = 0;
};

class IBackHandleService {
public:
    virtual ~IBackHandleService() = default;

    // Adds a listener, but doesn't keep it alive. Within one priority, the listener registered last is called first.
    template <std::derived_from<IBackHandleFeatureListener> T>
    void Register(T& listener, BackHandlePriority priority) {
        Register(std::shared_ptr<IBackHandleFeatureListener>(listener.shared_from_this(), &listener), priority);
    }
    virtual void Unregister(const IBackHandleFeatureListener& listener) = 0;

protected:
    virtual void Register(std::shared_ptr<IBackHandleFeatureListener> listener, BackHandlePriority priority) = 0;
};

class BackHandleServiceConfig final : public BaseServiceConfig {
public:
    std::vector<PlatformType> AllowedPlatforms{PlatformType::All};
    STAGE_DESCRIBE(BackHandleServiceConfig, (BaseServiceConfig), AllowedPlatforms)
};

class BackHandleService final : public BaseService<>, public IBackHandleService {
public:
    using IBackHandleService::Register;
    void Unregister(const IBackHandleFeatureListener& listener) override;

private:
    struct Data {
        std::weak_ptr<IBackHandleFeatureListener> Listener;
        const IBackHandleFeatureListener* Identity;
        BackHandlePriority Priority;
    };

    void Initialize() override;
    void Register(std::shared_ptr<IBackHandleFeatureListener> listener, BackHandlePriority priority) override;
    void Update();
    bool IsRegistered(const IBackHandleFeatureListener& listener) const;

    // The listeners, in the order in which they are called.
    std::vector<Data> _data;
};

}  // namespace Foundation
