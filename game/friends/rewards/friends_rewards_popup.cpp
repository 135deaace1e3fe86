/*
 * Runs a popup with two tabs, whose buttons carry the number of completed entries from KinFeature
 * and InviteFeature. Init chooses the first tab and the asset; once the view is loaded, the
 * controller subscribes to both features, fills the counters and starts a chain of two tooltips
 * that point at the tab buttons.
 */
#include "game/friends/rewards/friends_rewards_popup.h"

#include "game/friends/invite_feature.h"
#include "game/friends/kin_feature.h"
#include "game/guide/tooltip_feature.h"

namespace Engine {

class FriendsRewardPopupView final : public BasePopupView<> {
public:
    stage::Ref<BaseTabButtonView> _kinTabButton, _inviteTabButton;
    STAGE_DESCRIBE(FriendsRewardPopupView, (BasePopupView<>), _kinTabButton, _inviteTabButton)
};

REGISTER_SCREEN(FriendsRewardPopupView, FriendsRewardPopupController);

void FriendsRewardPopupController::Init(int initialTabIndex) {
    InitialTabIndex = initialTabIndex;
    SetConfigAssetName(GetFeature<KinFeature>()->ConfigKinLeaderBoardAssetName());
}

void FriendsRewardPopupController::OnViewLoaded() {
    BaseTabViewController::OnViewLoaded();
    const auto kin = GetFeature<KinFeature>();
    const auto invitations = GetFeature<InviteFeature>();
    Keep(kin->OnKinUpdated.Subscribe([this](const std::string&) { UpdateCounters(); }));
    Keep(invitations->OnInviteeAdded.Subscribe([this](const auto&) { UpdateCounters(); }));
    Keep(invitations->OnInviteeUpdated.Subscribe([this](const std::string&) { UpdateCounters(); }));
    Keep(invitations->OnCooldownChange.Subscribe([this] { UpdateCounters(); }));
    // The events report only later changes, so the counters need a first fill here.
    UpdateCounters();
    ShowInviteTooltip();
}

// Reads both counts whichever feature has changed, so that one method serves all subscriptions.
void FriendsRewardPopupController::UpdateCounters() {
    View()->_kinTabButton->SetCount(GetFeature<KinFeature>()->GetCompletedCount());
    View()->_inviteTabButton->SetCount(GetFeature<InviteFeature>()->GetCompletedCount());
}

void FriendsRewardPopupController::ShowInviteTooltip() {
    // The second tooltip is requested from the completion of the first, which keeps them in order.
    // The result isn't examined, so a first tooltip that ends with an error leads to the second as
    // well.
    GetFeature<TooltipFeature>()->ShowTooltip({.TooltipId = "tooltip_kin_2",
        .UseArrow = true,
        .Priority = 1,
        .HighlightedElements = {View()->_inviteTabButton->GetRect()},
        .OnComplete = WhileAlive([this](const Result<>&) { ShowKinTooltip(); })});
}

void FriendsRewardPopupController::ShowKinTooltip() {
    GetFeature<TooltipFeature>()->ShowTooltip({.TooltipId = "tooltip_kin_3",
        .UseArrow = true,
        .Priority = 1,
        .HighlightedElements = {View()->_kinTabButton->GetRect()}});
}

}  // namespace Engine
