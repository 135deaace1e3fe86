// The running client. It creates the registries of services and configurations. Code that has no access to these
// registries finds the client through BaseInstance().
#pragma once

#include <memory>
#include <string_view>

#include "framework/core/config_resolver.h"
#include "framework/core/service_resolver.h"

namespace Foundation {

class Client {
public:
    // Makes this the current client. When it is destroyed, the previous one becomes current again.
    Client();
    virtual ~Client();
    Client(const Client&) = delete;
    Client& operator=(const Client&) = delete;

    // The current client. Null before the first one starts and after the last one has been destroyed.
    static Client* BaseInstance() { return _baseInstance; }

    // Raised before anything is disposed.
    stage::Event<> OnClientQuit;
    // Returns a pointer that expires right after OnClientQuit. Long work can check this pointer to find out whether the
    // client that started it has quit.
    std::weak_ptr<const void> Life() const { return _life; }

    const std::shared_ptr<ServiceResolver>& GetServiceResolver() const { return _serviceResolver; }
    const std::shared_ptr<ConfigResolver>& GetConfigResolver() const { return _configResolver; }

    // Restarts the game in the same process: ends the current client, and lets the game start a new one. Does nothing
    // if no client is running, or if the current client is already being restarted.
    static void RestartApplication(std::string_view reason);
    // Disposes the screens of all application states first, then the features, and then the services.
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
