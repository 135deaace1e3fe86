// The state after the sign-in: loads the game's content, connects to the server, and fetches the player's data.
#pragma once

#include <memory>

#include "framework/states/fsm_state.h"

namespace pellavo {
class LoginResponse;
}

namespace Engine {

class InitializeConnectionState final : public FSMState {
private:
    void OnStateEnter(ResultCallback onComplete) override;
    void OnStateReady(const Result<>& result) override;

    void ShowMaintenance();
    void AskForUpdate();
    void SocketConnect(ResultCallback onComplete);
    void WaitForAssetBundles(const ResultCallback& onComplete);

    std::shared_ptr<const pellavo::LoginResponse> _loginResponse;
    bool _proceedToLobby = false;
};

}  // namespace Engine
