// The screen where players choose how to sign in, if the game can't sign them in by itself.
#pragma once

#include "framework/ui/view_controller.h"
#include "game/session/login_feature.h"

namespace Engine {

class LoginScreenView;

class LoginScreenController final : public BaseViewController<LoginScreenView> {
public:
    std::string DefaultAssetName() const override { return "LoginScreen"; }
    // The callback runs once, when the player is signed in. The screen itself tells them about failures.
    void InjectOnLoginComplete(ResultCallback onLoginComplete) { _onLoginComplete = std::move(onLoginComplete); }

private:
    void OnInitialize(ResultCallback operationComplete) override;
    void OnViewLoaded() override;
    void SignIn(LoginMethod method);
    void OnLoginComplete(const Result<>& result);

    ResultCallback _onLoginComplete;
};

}  // namespace Engine
