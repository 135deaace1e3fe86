// The first state of the game. Signs the player in, without asking if possible.
#pragma once

#include "framework/states/fsm_state.h"

namespace pellavo {
class LoginResponse;
}

namespace Engine {

class LoginState final : public FSMState {
private:
    void OnStateEnter(ResultCallback onComplete) override;

    void Login(ResultCallback onComplete);
    void ShowLoginScreen(ResultCallback onComplete);
    void OnLogin(const Result<pellavo::LoginResponse>& result, const ResultCallback& onComplete);
};

}  // namespace Engine
