/*
 * Asks the server for the player's state over the socket and keeps the answer, from which the
 * getters read the id and name. Until an answer with data is stored they return 0 and an empty
 * string, so callers should wait for the callback.
 */
#include "game/shell/user_state_feature.h"

#include "framework/core/debugger.h"
#include "framework/core/socket_service.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace Engine {

void UserStateFeature::GetUserStateBefore(Foundation::ResultCallback onComplete) {
    const auto socket = GetSocketService();
    if (!socket) return onComplete(Foundation::Result<>::Failure("there is no command channel"));
    socket->Emit<pellavo::UserStateGetBeforeResponse>(
        pellavo::UserStateGetBeforeRequest(),
        [this, self = shared_from_this(), onComplete = std::move(onComplete)](
            const Foundation::ApiResponse<pellavo::UserStateGetBeforeResponse>& answer) {
            // Stored before onComplete runs, so the callback can already use the id and name.
            _userStateBefore = answer.SharedData();
            if (answer.Success()) Foundation::Debugger::Log("UserId " + std::to_string(GetUserId()));
            onComplete(answer);
        });
}

int UserStateFeature::GetUserId() const { return _userStateBefore ? _userStateBefore->base_info().id() : 0; }

std::string UserStateFeature::GetFullName() const {
    return _userStateBefore ? _userStateBefore->base_info().name() + " " + _userStateBefore->base_info().lastname()
                            : std::string();
}

}  // namespace Engine
