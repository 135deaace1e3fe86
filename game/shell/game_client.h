// Creates and starts everything that the game consists of, in the right order.
#pragma once

#include <functional>
#include <string_view>

#include "framework/core/client.h"

namespace stage {
class WebRequest;
}

namespace Engine {

class GameClient : public Client {
public:
    // `restart` must end this client, and then create a new one.
    explicit GameClient(std::function<void()> restart);
    ~GameClient() override;

    void Start();

protected:
    // Overridden by tests that play without screens.
    virtual void AddStates();

private:
    void AddServices();
    void AddFeatures();

    void RestartApp(std::string_view reason) override;

    const std::function<void()> _restart;
    std::unique_ptr<stage::WebRequest> _launchReport;
};

}  // namespace Engine
