// Where a player says how he wants to come in, when the game cannot tell by itself.
#pragma once

#include "framework/ui/view_controller.h"
#include "game/session/login_feature.h"

namespace Engine {

class LoginScreenView;

class LoginScreenController final : public BaseViewController<LoginScreenView> {
public:
    std::string DefaultAssetName() const override { return "LoginScreen"; }
    // Once, when the player is signed in. Failures are told to him here.
    void InjectOnLoginComplete(ResultCallback onLoginComplete) { _onLoginComplete = std::move(onLoginComplete); }

private:
    void OnInitialize(ResultCallback operationComplete) override;
    void OnViewLoaded() override;
    void SignIn(LoginMethod method);
    void OnLoginComplete(const Result<>& result);

    ResultCallback _onLoginComplete;
};

}  // namespace Engine
