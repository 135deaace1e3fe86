// The tabs of the friend picker. Each has a list of friends and a search field; they differ in which friends they list.
#include "framework/ui/blocks/state_blocks.h"
#include "framework/ui/ignoring_double_taps.h"
#include "framework/ui/lists/pooled_list.h"
#include "framework/ui/widgets/tabs.h"
#include "game/friends/buddy_feature.h"
#include "game/friends/popup/friend_order.h"
#include "game/inbox/picker/select_friends_popup.h"
#include "game/player/profile_picture.h"
#include "game/player/user_state_feature.h"
#include "stage/screen/text.h"
#include "stage/widgets/input_field.h"
#include "stage/widgets/toggle.h"

namespace Engine {

using Friends = std::vector<std::shared_ptr<const BuddyUser>>;

// One friend in the picker's list. The box keeps no selection state of its own: it hands clicks to
// the tab, and the tab calls ShowState with what the popup knows.
class SelectBuddyBoxView final : public BaseView<const BuddyUser> {
public:
    // Called each time the box gets a friend to show.
    std::function<void(SelectBuddyBoxView& box)> OnViewDataUpdated;

    // The toggle is a plain button, so a click changes nothing in the box by itself. The check
    // mark changes only through ShowState.
    stage::Event<>& OnClick() { return _userToggle->OnClick; }
    void ShowState(bool isSelected, bool isAvailable, bool canBeSelected);

private:
    void OnDataInjected() override;

    stage::Ref<ProfilePictureView> _profilePictureView;
    stage::Ref<stage::Text> _name;
    stage::Ref<StateLong> _visibility;
    stage::Ref<stage::Button> _userToggle;
    stage::Ref<stage::Object> _checkMark, _unavailableIcon;
    STAGE_DESCRIBE(SelectBuddyBoxView, (BaseView<const BuddyUser>), _profilePictureView, _name, _visibility,
        _userToggle, _checkMark, _unavailableIcon)
};
STAGE_REGISTER(SelectBuddyBoxView);

// The callback comes last, when the friend's picture and name are set. It lets the tab add the
// selection state, which must be set again for each friend, because a box can still show the marks
// of the friend before.
void SelectBuddyBoxView::OnDataInjected() {
    _profilePictureView->Show({.PictureId = Data()->ProfilePicture, .Fbuid = Data()->Fbuid});
    _name->SetText(Data()->ShortName());
    _visibility->SetState(Data()->PassportViewPermissionId);
    if (OnViewDataUpdated) OnViewDataUpdated(*this);
}

void SelectBuddyBoxView::ShowState(bool isSelected, bool isAvailable, bool canBeSelected) {
    _checkMark->SetActive(isSelected);
    _unavailableIcon->SetActive(!isAvailable);
    // A selected friend can be clicked even if the popup is full, or else the player could not
    // deselect anyone. With a limit of 3 and 3 selected, those 3 boxes stay active and all others
    // are disabled.
    _userToggle->SetInteractable(isSelected || (isAvailable && canBeSelected));
}

using SelectBoxPool = PooledGridController<const BuddyUser, SelectBuddyBoxView>;
class FriendsPooledGridController final : public SelectBoxPool {
    STAGE_DESCRIBE(FriendsPooledGridController, (SelectBoxPool))
};
STAGE_REGISTER(FriendsPooledGridController);

class SelectTabView final : public BaseTabContentView<> {
public:
    enum class Source { Buddies, Facebook, Online };

    // Decides in IsListed which friends this tab shows. It is the only difference between the
    // tabs.
    Source _source = Source::Buddies;
    stage::Ref<FriendsPooledGridController> _friends;
    stage::Ref<stage::InputField> _searchBox;
    stage::Ref<stage::Toggle> _selectAll;
    // Shown if the list is empty, for example because the search has found no friend.
    stage::Ref<stage::Object> _empty;

    STAGE_DESCRIBE(SelectTabView, (BaseTabContentView<>), _source, _friends, _searchBox, _selectAll, _empty)
    BOOST_DESCRIBE_NESTED_ENUM(Source, Buddies, Facebook, Online)
};

// Connects one tab to the popup. The popup owns the selection and its limit; the tab owns the
// list, the search and the "All" toggle. Clicks go to the popup, and its OnSelectionChanged event
// brings the new state back to the boxes.
class SelectTabController final : public BaseTabController<SelectTabView> {
    void OnTabInitialized() override;
    // No friend is selected when a tab opens.
    void ShowTab() override {
        BaseTabController::ShowTab();
        // The selection belongs to the popup and is shared by its tabs. Without this, friends
        // chosen in another tab would stay selected here, even if this tab doesn't list them.
        Popup().SelectOnly({});
    }
    bool IsListed(const BuddyUser& user) const;
    void Search(const std::string& text);
    void ShowState(SelectBuddyBoxView& box);

    // The cast is unchecked, so this tab may only be placed in a SelectFriendsPopupController.
    SelectFriendsPopupController& Popup() const { return static_cast<SelectFriendsPopupController&>(*Parent()); }
};

REGISTER_SCREEN(SelectTabView, SelectTabController);

// Buddies and Facebook split the friends by IsFbFriend, so each friend is in exactly one of the
// two. Online takes friends of both kinds, but leaves out blocked users.
bool SelectTabController::IsListed(const BuddyUser& user) const {
    switch (View()->_source) {
        case SelectTabView::Source::Buddies: return !user.IsFbFriend;
        case SelectTabView::Source::Facebook: return user.IsFbFriend;
        case SelectTabView::Source::Online:
            return user.IsOnline && !GetFeature<UserStateFeature>()->IsUserBlocked(user.UserId);
    }
    return false;
}

void SelectTabController::OnTabInitialized() {
    const auto view = View();
    // Runs for a new box, not for each friend it shows. That's why the handlers read box.Data()
    // when they are called instead of keeping the friend.
    view->_friends->OnNewElement = [this](SelectBuddyBoxView& box) {
        box.OnViewDataUpdated = [this](SelectBuddyBoxView& shown) { ShowState(shown); };
        Keep(box.OnClick().Subscribe(IgnoringDoubleTaps([this, &box] {
            Popup().Toggle(*box.Data());
            // "All" is on exactly when the limit is reached after a tap. With a limit of 5, the
            // fifth friend turns it on, and deselecting one turns it off. It is set silently,
            // because its own handler would replace the selection.
            View()->_selectAll->SetOnSilently(Popup().IsFull());
        })));
    };
    // One change can affect every visible box: when the popup becomes full, all unselected friends
    // are disabled, and they become available again when a place is free.
    Keep(Popup().OnSelectionChanged.Subscribe([this] {
        const auto boxes = View()->_friends->ActiveElements();
        for (const auto& box : boxes) ShowState(*box);
        if (Popup().IsEmpty()) View()->_selectAll->SetOnSilently(false);
    }));
    Keep(view->_searchBox->OnValueChanged.Subscribe([this](const std::string& text) {
        // Search first: after it, the list's data holds only the friends found. If A, B and C are
        // selected and the search finds B and D, only B stays selected.
        Search(text);
        // Deselect friends who are no longer listed.
        Friends chosen = View()->_friends->Data();
        std::erase_if(chosen, [this](const auto& user) { return !Popup().IsSelected(user->UserId); });
        Popup().SelectOnly(chosen);
        // This must be silent. The toggle's handler would treat "off" as a wish to deselect
        // everyone and clear the friends that were just kept.
        View()->_selectAll->SetOnSilently(false);
    }));
    Keep(GetFeature<BuddyFeature>()->OnBuddyDeletedEvent.Subscribe(
        [this](int) { Search(View()->_searchBox->GetText()); }));
    Keep(view->_selectAll->OnValueChanged.Subscribe([this](bool isOn) {
        Friends chosen = isOn ? View()->_friends->Data() : Friends();
        // "All" never selects friends who have reached today's limit of gifts. If the player is giving something else,
        // they can still select these friends one by one.
        std::erase_if(chosen, [this](const auto& user) { return Popup().HasReachedDailyLimit(user->UserId); });
        // SelectOnly cuts the list to the limit. With 20 friends listed, 2 of them at their daily
        // limit, and a popup limit of 10, 18 remain and 10 are selected. If "All" is turned off,
        // the empty list clears the selection.
        Popup().SelectOnly(chosen);
    }));
    // Hide "All" if only one friend can be selected.
    view->_selectAll->GetObject().SetActive(Popup().Data()->Limit > 1);
    // Fills the list for the first time. It comes last, because boxes created before OnNewElement
    // is set would have no handlers.
    Search("");
}

// Builds the list anew from all friends, first by the tab's source and then by the text. It
// doesn't change the selection; callers that need this do it themselves.
void SelectTabController::Search(const std::string& text) {
    Friends found = GetFeature<BuddyFeature>()->Friends();
    std::erase_if(found, [this](const auto& user) { return !IsListed(*user); });
    found = FindFriends(std::move(found), text);
    // Must come before the next line, which moves the friends out of `found`.
    View()->_empty->SetActive(found.empty());
    View()->_friends->Initialize(std::move(found));
}

void SelectTabController::ShowState(SelectBuddyBoxView& box) {
    const int id = box.Data()->UserId;
    box.ShowState(Popup().IsSelected(id), Popup().IsAvailable(id), !Popup().IsFull());
}

}  // namespace Engine
