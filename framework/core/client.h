// The boot object: makes the registries, and lets code that was handed none reach them.
#pragma once

#include <memory>
#include <string_view>

#include "framework/core/config_resolver.h"
#include "framework/core/service_resolver.h"

namespace Foundation {

class Client {
public:
    // Becomes the live instance. The one before it comes back when this one goes.
    Client();
    virtual ~Client();
    Client(const Client&) = delete;
    Client& operator=(const Client&) = delete;

    // Nothing before the client starts and after it has ended.
    static Client* BaseInstance() { return _baseInstance; }

    // Before anything is disposed.
    stage::Event<> OnClientQuit;
    // Expires then, too: what was begun with this client need not go on.
    std::weak_ptr<const void> Life() const { return _life; }

    const std::shared_ptr<ServiceResolver>& GetServiceResolver() const { return _serviceResolver; }
    const std::shared_ptr<ConfigResolver>& GetConfigResolver() const { return _configResolver; }

    // Ends the client and starts a new one in this process. Once; without a live instance it does nothing.
    static void RestartApplication(std::string_view reason);
    // Screens first, then features, then all services.
    void QuitApplication();

protected:
    virtual void RestartApp(std::string_view reason);

private:
    static inline Client* _baseInstance = nullptr;

    Client* const _previous;
    std::shared_ptr<ConfigResolver> _configResolver;
    std::shared_ptr<ServiceResolver> _serviceResolver;
    std::shared_ptr<const void> _life = std::make_shared<bool>();
    bool _isQuitting = false;
    bool _isRestarting = false;
};

}  // namespace Foundation
