/*
 * Shows how many rewards wait in KinFeature and InviteFeature together. The subscribed events all
 * lead to Update, which reads both counts afresh instead of adjusting a stored number, so it
 * doesn't matter in which order the events arrive.
 */
#include "game/friends/rewards/friends_reward_button.h"

#include "framework/ui/popups/popup_service.h"
#include "framework/ui/view_controller.h"
#include "game/friends/invite_feature.h"
#include "game/friends/kin_feature.h"

namespace Engine {

class FriendsRewardButtonController final : public BaseViewController<FriendsRewardButtonView> {
    void OnViewLoaded() override {
        const auto kin = GetFeature<KinFeature>();
        const auto invitations = GetFeature<InviteFeature>();
        const auto update = [this] { Update(); };
        Keep(kin->OnKinFeatureInitialized.Subscribe(update));
        Keep(kin->OnKinAdded.Subscribe([this](const KinUser&) { Update(); }));
        Keep(kin->OnKinUpdated.Subscribe([this](const std::string&) { Update(); }));
        Keep(invitations->OnInviteFeatureInitialized.Subscribe(update));
        Keep(invitations->OnInviteeAdded.Subscribe([this](const auto&) { Update(); }));
        Keep(invitations->OnInviteeUpdated.Subscribe([this](const std::string&) { Update(); }));
        Keep(invitations->OnCooldownChange.Subscribe(update));
        // Replace the popup that contains this button.
        Keep(View()->_friendRewardsButton->OnClick.Subscribe([kin, popups = GetPopupService()] {
            // Closing the popup may also end this controller, so the handler uses only its own
            // captured copies and not this.
            popups->CloseCurrent();
            kin->ShowFriendsRewardsPopup(0);
        }));
        // Covers the case that both features were initialized before the view was loaded.
        Update();
    }

    void Update() {
        const auto kin = GetFeature<KinFeature>();
        const auto invitations = GetFeature<InviteFeature>();
        const int count = kin->GetCompletedCount() + invitations->GetCompletedCount();
        // The button stays hidden until both features are initialized, since the sum would be
        // incomplete with only one.
        View()->GetObject().SetActive(kin->IsInitialized() && invitations->IsInitialized());
        // Counts of 2 and 1 show a 3; a sum of 0 hides the counter.
        View()->_counterObject->SetActive(count > 0);
        View()->_count->SetText(std::to_string(count));
    }
};

REGISTER_SCREEN(FriendsRewardButtonView, FriendsRewardButtonController);

}  // namespace Engine
