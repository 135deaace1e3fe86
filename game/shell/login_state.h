// The first state of the game: gets the player signed in, by itself where it can.
#pragma once

#include "framework/core/fsm_state.h"

namespace pellavo {
class LoginResponse;
}

namespace Engine {

class LoginState final : public Foundation::FSMState {
private:
    void OnStateEnter(Foundation::ResultCallback onComplete) override;

    void Login(Foundation::ResultCallback onComplete);
    void ShowLoginScreen(Foundation::ResultCallback onComplete);
    void OnLogin(const Foundation::Result<pellavo::LoginResponse>& result,
                 const Foundation::ResultCallback& onComplete);
};

}  // namespace Engine
