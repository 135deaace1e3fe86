// Turns a signed-in player into a connected one: content, connection, and what the server knows about him.
#pragma once

#include <memory>

#include "framework/core/fsm_state.h"

namespace pellavo {
class LoginResponse;
}

namespace Engine {

class InitializeConnectionState final : public Foundation::FSMState {
private:
    void OnStateEnter(Foundation::ResultCallback onComplete) override;

    void ShowMaintenance();
    void AskForUpdate();
    void SocketConnect(Foundation::ResultCallback onComplete);
    void WaitForAssetBundles(const Foundation::ResultCallback& onComplete);

    std::shared_ptr<const pellavo::LoginResponse> _loginResponse;
};

}  // namespace Engine
