// The inbox tab with the player's friends. It is only for players who don't have the separate friends popup.
#include "framework/ui/blocks/state_blocks.h"
#include "framework/ui/lists/pooled_list.h"
#include "framework/ui/widgets/extended_button.h"
#include "framework/ui/widgets/tabs.h"
#include "game/friends/buddy_feature.h"
#include "game/friends/buddy_user.h"
#include "game/friends/invite_feature.h"
#include "game/friends/popup/friend_order.h"
#include "game/friends/quibb_buddy_feature.h"
#include "game/player/passport_view_permission.h"
#include "game/session/login_feature.h"
#include "stage/screen/canvas.h"
#include "stage/widgets/input_field.h"
#include "stage/widgets/toggle.h"

namespace Engine {

// A friend in the list. The player has to confirm before the friend is removed.
class BuddyBoxView final : public BaseView<const BuddyUser> {
public:
    stage::Ref<stage::Toggle> _favorite;
    stage::Ref<ExtendedButton> _removeButton;

private:
    void OnDataInjected() override {
        PlayerPicture face = Data()->Picture();
        const bool isPrivate = Data()->PassportViewPermissionId == static_cast<int>(PassportViewPermission::Private);
        _visibility->SetState(Data()->PassportViewPermissionId);
        // Staff accounts can open every player's passport.
        const bool opens = !isPrivate || GetFeature<LoginFeature>()->IsSystemUser();
        if (!GetFeature<QuibbBuddyFeature>()->IsQuibb(Data()->UserId) && opens) face.UserId = Data()->UserId;
        _profilePictureView->Show(face);
        _name->SetText(Data()->ShortName());
        _onlineFrame->SetActive(Data()->IsOnline);
        _favorite->SetOnSilently(Data()->IsFavorite);
        _actionsMenu->Hide();
        _closeButton->Show();
        _userButton->SetInteractable(true);
        _removeButton->SetInteractable(true);
    }

    stage::Ref<ProfilePictureView> _profilePictureView;
    stage::Ref<stage::Text> _name;
    stage::Ref<StateLong> _visibility;
    // The friend's picture. It doesn't open the passport while the player is asked whether to remove the friend.
    stage::Ref<stage::CanvasGroup> _userButton;
    stage::Ref<stage::Object> _onlineFrame, _actionsMenu, _closeButton;

    STAGE_DESCRIBE(BuddyBoxView, (BaseView<const BuddyUser>), _favorite, _removeButton, _profilePictureView, _name,
        _visibility, _userButton, _onlineFrame, _actionsMenu, _closeButton)
};
STAGE_REGISTER(BuddyBoxView);

using BuddyBoxes = PooledLayoutController<const BuddyUser, BuddyBoxView>;
class BuddyBoxPool final : public BuddyBoxes {
    STAGE_DESCRIBE(BuddyBoxPool, (BuddyBoxes))
};
STAGE_REGISTER(BuddyBoxPool);

class BuddiesTabContentView final : public BaseTabContentView<> {
public:
    stage::Ref<BuddyBoxPool> _friends;
    stage::Ref<stage::InputField> _searchBox;
    // Lists only friends from the social network. Hidden from players who don't use it.
    stage::Ref<stage::Toggle> _fbFriendsOnly;
    stage::Ref<ExtendedButton> _inviteButton;
    stage::Ref<stage::Object> _empty;
    STAGE_DESCRIBE(
        BuddiesTabContentView, (BaseTabContentView<>), _friends, _searchBox, _fbFriendsOnly, _inviteButton, _empty)
};

class BuddiesController final : public BaseTabController<BuddiesTabContentView> {
    void OnTabInitialized() override;
    void UpdateAll();
};
REGISTER_SCREEN(BuddiesTabContentView, BuddiesController);

void BuddiesController::OnTabInitialized() {
    const auto buddies = GetFeature<BuddyFeature>();
    View()->_friends->OnNewElement = [this, buddies](BuddyBoxView& box) {
        Keep(box._favorite->OnValueChanged.Subscribe([this, buddies, &box](bool isOn) {
            // If the server refuses, show the star as it was.
            buddies->RequestBuddyFavorite(box.Data()->UserId, isOn, WhileAlive([this](const Result<>& answer) {
                if (answer.Failed()) UpdateAll();
            }));
        }));
        Keep(box._removeButton->WhenPressed([buddies, &box](ResultCallback onAnswer) {
            buddies->RequestToRemoveBuddy(box.Data()->UserId, std::move(onAnswer));
        }));
    };
    const auto update = [this](auto&&...) { UpdateAll(); };
    Keep(buddies->OnBuddiesFetched.Subscribe(update));
    Keep(buddies->OnBuddyAddedEvent.Subscribe(update));
    Keep(buddies->OnBuddyDeletedEvent.Subscribe(update));
    Keep(buddies->OnBuddyOnlineChangedEvent.Subscribe(update));
    // When the player changes the search, scroll back to the top of the list.
    const auto find = [this](auto&&...) {
        View()->_friends->ResetPosition();
        UpdateAll();
    };
    Keep(View()->_searchBox->OnValueChanged.Subscribe(find));
    Keep(View()->_fbFriendsOnly->OnValueChanged.Subscribe(find));
    const bool isFacebookLogin = GetFeature<LoginFeature>()->IsFacebookLogin();
    View()->_fbFriendsOnly->GetObject().SetActive(isFacebookLogin);
    View()->_inviteButton->GetObject().SetActive(isFacebookLogin);
    Keep(View()->_inviteButton->OnClick.Subscribe([this] {
        View()->_inviteButton->SetInteractable(false);
        GetFeature<InviteFeature>()->SendInvite(
            WhileAlive([this](const Result<>&) { View()->_inviteButton->SetInteractable(true); }));
    }));
    UpdateAll();
}

void BuddiesController::UpdateAll() {
    auto friends = GetFeature<BuddyFeature>()->Friends();
    if (View()->_fbFriendsOnly->IsOn()) std::erase_if(friends, [](const auto& buddy) { return !buddy->IsFbFriend; });
    friends = FindFriends(std::move(friends), View()->_searchBox->GetText());
    View()->_empty->SetActive(friends.empty());
    View()->_friends->Replace({friends.begin(), friends.end()});
}

}  // namespace Engine
