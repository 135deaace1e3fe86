/*
 * Blocks a player and then completes what is known about them. The first request does the
 * blocking, and the second fetches the passport, so the player can be added to the blocked list
 * twice: first with the details from the screen, then with those from the server. The steps share
 * _user, which the passport step replaces, and the caller's callback runs at the end of the flow.
 */
#include "game/friends/block_buddy_controller.h"

#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "game/friends/buddy_feature.h"
#include "game/player/user_state_feature.h"
#include "protocol/cmdDataBuddyBlock.pb.h"
#include "protocol/cmdDataPassportFetch.pb.h"

namespace Engine {

void BlockBuddyController::OnInitialize(ResultCallback operationComplete) {
    // Keep `self` alive: the player must be blocked even if the screen closes before the answer.
    const auto self = shared_from_this();
    OperationsQueue queue;
    queue
        .Then([this, self](const ResultCallback& done) {
            pellavo::BuddyBlockRequest request;
            request.set_userid(_user.UserId);
            GetSocketService()->Emit<pellavo::BuddyBlockResponse>(request, InAnyCase([this, done](const auto& answer) {
                // Add the blocked player to the list now, not when their passport arrives: they may have been unblocked
                // by then.
                if (answer.Success()) GetFeature<BuddyFeature>()->AddBlockedUser(_user);
                // Report to the queue after the list has been updated, so that what follows sees
                // the player as blocked.
                done(answer);
            }));
        })
        .AndOptional([this, self](const ResultCallback& done) {
            pellavo::PassportFetchRequest request;
            request.set_userid(_user.UserId);
            GetSocketService()->Emit<pellavo::PassportFetchResponse>(
                request, InAnyCase([this, done](const auto& answer) {
                    // Without a passport, the entry made in the first step stays as it is.
                    if (answer.Success()) {
                        const auto& card = answer.Data();
                        // The id is kept from the old value, which is still intact while the new
                        // one is being built.
                        _user = BlockedUser(card.fbuid(), card.lastname(), card.displayname(), _user.UserId,
                            card.profilepicture(), card.profilepicturefilename());
                        // The player may have been unblocked while the passport was on its way.
                        // Adding them now would put them back on the list.
                        if (GetFeature<UserStateFeature>()->IsUserBlocked(_user.UserId))
                            GetFeature<BuddyFeature>()->AddBlockedUser(_user);
                    }
                    done(answer);
                }));
        })
        .Finally([this, self, operationComplete = std::move(operationComplete)](const Result<>& result) {
            if (result.Failed()) {
                Debugger::LogError(
                    "[Controller][Block] Failed to block user", "Blocked User Id: " + std::to_string(_user.UserId));
                GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
            }
            // The caller hears of success and failure alike, after the alert has been requested.
            if (operationComplete) operationComplete(result);
        })
        .Run("Init Block buddy flow");
}

}  // namespace Engine
