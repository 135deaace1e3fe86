/*
 * Fills the popup from the invitee that was passed to InitUser, drops the guest's picture into
 * place and displays the reward that belongs to the guest's slot. A press on the claim button
 * sends the claim through InviteFeature, whose answer is handed back to the button. The popup
 * closes either when the claim fails or when the button reports that it is finished.
 */
#include "game/friends/rewards/friend_joined_popup.h"

#include "framework/texts/player_texts.h"
#include "game/catalogue/package.h"
#include "game/friends/invite_feature.h"
#include "game/friends/rewards/drop_into_seat.h"
#include "game/inventory/claim_button.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/rows/package_view.h"
#include "game/player/profile_picture.h"

namespace Engine {

class FriendJoinedPopupView final : public BasePopupView<> {
public:
    stage::Ref<ProfilePictureView> _profilePicture;
    stage::Ref<stage::Text> _name;
    stage::Ref<PackageView> _rewardPackage;
    stage::Ref<ClaimButton> _claim;
    STAGE_DESCRIBE(FriendJoinedPopupView, (BasePopupView<>), _profilePicture, _name, _rewardPackage, _claim)
};

REGISTER_SCREEN(FriendJoinedPopupView, FriendJoinedPopupController);

void FriendJoinedPopupController::OnViewLoaded() {
    constexpr std::size_t LongestName = 18;
    const auto view = View();
    view->_name->SetText(NameUtils::ForLabel(_invitee.nickname(), LongestName));
    view->_profilePicture->Show({.PictureId = _invitee.profilepictureid(), .Fbuid = _invitee.provider().puid()});
    DropIntoSeat(view->_profilePicture, *GetSoundService());
    const auto invitations = GetFeature<InviteFeature>();
    // If the slot has no package, nothing is displayed, but the claim button is connected all the
    // same.
    if (const GameContentPackage* const package = invitations->TryGetSlotPackage(_invitee.slot()))
        GetService<InventoryBingoService>()->Display(package->Items, *view->_rewardPackage);
    Keep(view->_claim->WhenPressed(
        *this, *view->_rewardPackage,
        [this](const RewardCallback& done) {
            // Wrapped here because the answer may come after the popup is gone. The lambda that
            // waits for it captures only done and close, not this.
            const std::function<void()> close = WhileAlive([this] { View()->Close(); });
            GetFeature<InviteFeature>()->ClaimSlot(_invitee.userid(), [done, close](const auto& reward) {
                done(reward);
                // If the claim has failed, close the popup: the player can still claim the reward from the guest's
                // seat.
                if (!reward) close();
            });
        },
        [this] { View()->Close(); }));
}

}  // namespace Engine
