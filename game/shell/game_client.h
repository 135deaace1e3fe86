// Everything that the game consists of, and the order in which it starts.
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
    // `restart` makes a new client, once this one has ended.
    explicit GameClient(std::function<void()> restart);
    ~GameClient() override;

    void Start();

protected:
    // Tests that play without screens bring states of their own.
    virtual void AddStates();

private:
    void AddServices();
    void AddFeatures();

    void RestartApp(std::string_view reason) override;

    const std::function<void()> _restart;
    std::unique_ptr<stage::WebRequest> _launchReport;
};

}  // namespace Engine
