// Announces that another player has followed the player's invitation, and gives the player the reward for it.
#pragma once

#include "framework/ui/popups/popup_controller.h"
#include "protocol/sharedInvitee.pb.h"

namespace Engine {

class FriendJoinedPopupView;

class FriendJoinedPopupController final : public BasePopupController<FriendJoinedPopupView> {
public:
    std::string DefaultAssetName() const override { return "FriendJoined"; }
    // Call this before the popup is shown.
    void InitUser(pellavo::SharedInvitee invitee) { _invitee = std::move(invitee); }

private:
    void OnViewLoaded() override;

    pellavo::SharedInvitee _invitee;
};

}  // namespace Engine
