// Everything that the game consists of, and the order in which it starts.
#pragma once

#include <functional>
#include <string>

#include "framework/core/client.h"

namespace Engine {

class GameClient : public Foundation::Client {
public:
    // `restart` makes a new client, once this one has ended.
    explicit GameClient(std::function<void()> restart);

    void Start();

protected:
    // Tests that play without screens bring states of their own.
    virtual void AddStates();

private:
    void RegisterCoreServices();
    void RegisterServices();
    void StartServices();
    void RegisterGameServices();
    void RegisterFeatures();

    void RestartApp(std::string_view reason) override;

    // An interface, and the class that stands for it.
    template <class T, class S = T, class... Args>
    void Add(Args&&... args) {
        GetServiceResolver()->Inject<T>(std::make_shared<S>(std::forward<Args>(args)...));
    }

    const std::function<void()> _restart;
    const std::string _appSeed;
};

}  // namespace Engine
