// Somebody has followed the player's invitation, and brings what his seat pays.
#pragma once

#include "framework/ui/popups/popup_controller.h"
#include "protocol/sharedInvitee.pb.h"

namespace Engine {

class FriendJoinedPopupView;

class FriendJoinedPopupController final : public BasePopupController<FriendJoinedPopupView> {
public:
    std::string DefaultAssetName() const override { return "FriendJoined"; }
    // Before it is shown.
    void InitUser(pellavo::SharedInvitee invitee) { _invitee = std::move(invitee); }

private:
    void OnViewLoaded() override;

    pellavo::SharedInvitee _invitee;
};

}  // namespace Engine
