/*
 * Opens the inbox and, if its template has the button for invited friends, points a tooltip at
 * that button. The tooltip needs both KinFeature and InviteFeature, which can become ready in
 * either order, so both events lead to the same check.
 */
#include "game/inbox/popup/inbox_popup.h"

#include "game/friends/invite_feature.h"
#include "game/friends/kin_feature.h"
#include "game/friends/rewards/friends_reward_button.h"
#include "game/guide/tooltip_feature.h"

namespace Engine {

// The inbox without its tabs, which have their own views.
class InboxPopupView final : public BasePopupView<> {
public:
    // Null if the template has no such button.
    stage::Ref<FriendsRewardButtonView> _inviteKinButton;
    STAGE_DESCRIBE(InboxPopupView, (BasePopupView<>), _inviteKinButton)
};

REGISTER_SCREEN(InboxPopupView, InboxPopupController);

void InboxPopupController::OnViewLoaded() {
    BaseTabViewController::OnViewLoaded();
    if (!View()->_inviteKinButton) return;
    const auto show = [this] { ShowKinTooltips(); };
    _kinInitialized = GetFeature<KinFeature>()->OnKinFeatureInitialized.Subscribe(show);
    _invitationsInitialized = GetFeature<InviteFeature>()->OnInviteFeatureInitialized.Subscribe(show);
    // Both features may be ready already, so check once without waiting for an event.
    ShowKinTooltips();
}

void InboxPopupController::ShowKinTooltips() {
    if (!GetFeature<KinFeature>()->IsInitialized() || !GetFeature<InviteFeature>()->IsInitialized()) return;
    // End both subscriptions before showing the tooltip, so that a later event can't show it
    // again.
    _kinInitialized.End();
    _invitationsInitialized.End();
    GetFeature<TooltipFeature>()->ShowTooltip({.TooltipId = "tooltip_kin_1",
        .UseArrow = true,
        .Priority = 1,
        .HighlightedElements = {View()->_inviteKinButton->GetRect()}});
}

}  // namespace Engine
