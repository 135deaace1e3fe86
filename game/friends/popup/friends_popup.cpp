/*
 * Controls the popup's online counter and the two privacy switches. Friend events update the
 * counter. A press on a switch asks the server for the opposite of the stored setting, and the
 * answer redraws both switches from the stored player state, so the widgets never hold a setting
 * of their own. The tutorial's event points a guide at one of the switches, or skips that part if
 * the room switch is hidden.
 */
#include "game/friends/popup/friends_popup.h"

#include "framework/ui/widgets/extended_button.h"
#include "game/friends/buddy_feature.h"
#include "game/friends/friends_feature.h"
#include "game/friends/quibb_buddy_feature.h"
#include "game/player/user_state_feature.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "stage/core/stage.h"
#include "stage/screen/text.h"
#include "stage/system/format.h"
#include "stage/widgets/double_tap.h"

namespace Engine {

class FriendsPopupView final : public BasePopupView<> {
public:
    stage::Ref<stage::Text> _onlineUsers;
    stage::Ref<ExtendedButton> _toggleInvisible, _toggleHideRoom;
    // Each switch has one object for on and one for off; ShowSwitches() activates exactly one of
    // the two.
    stage::Ref<stage::Object> _toggleInvisibleOn, _toggleInvisibleOff, _toggleHideRoomOn, _toggleHideRoomOff;
    STAGE_DESCRIBE(FriendsPopupView, (BasePopupView<>), _onlineUsers, _toggleInvisible, _toggleHideRoom,
        _toggleInvisibleOn, _toggleInvisibleOff, _toggleHideRoomOn, _toggleHideRoomOff)
};
REGISTER_SCREEN(FriendsPopupView, FriendsPopupController);

void FriendsPopupController::OnViewLoaded() {
    const auto buddies = GetFeature<BuddyFeature>();
    const auto showOnline = [this](auto&&...) { ShowOnline(); };
    Keep(buddies->OnBuddiesFetched.Subscribe(showOnline));
    Keep(buddies->OnBuddyAddedEvent.Subscribe(showOnline));
    Keep(buddies->OnBuddyDeletedEvent.Subscribe(showOnline));
    Keep(buddies->OnBuddyOnlineChangedEvent.Subscribe(showOnline));
    // Blocking changes the second number of the counter, which leaves out blocked players.
    Keep(buddies->OnUserBlocked.Subscribe(showOnline));
    Keep(buddies->OnUserUnblocked.Subscribe(showOnline));
    // Shows what is known so far. The handlers are already subscribed when the fetch below starts,
    // so its result updates the text.
    ShowOnline();
    // Try again if the friends couldn't be fetched before.
    if (!buddies->IsInitialised()) buddies->FetchBuddies();

    const auto friends = GetFeature<FriendsFeature>();
    const auto player = GetFeature<UserStateFeature>();
    // Wraps the button's own callback. That one runs first and the switches are drawn after it, so
    // ShowSwitches() has the last word on whether the buttons can be pressed.
    const auto andShow = [this](ResultCallback onAnswer) {
        return WhileAlive([this, onAnswer = std::move(onAnswer)](const Result<>& answer) {
            onAnswer(answer);
            ShowSwitches();
            // Ignore the second press of a double tap: it would undo the first.
            stage::Get<stage::DoubleTap>().NoteNewFront();
        });
    };
    // Reads the setting at the time of the press, not when the popup opens, so repeated presses
    // alternate: false asks for true, and then true for false.
    Keep(View()->_toggleInvisible->WhenPressed([=](ResultCallback onAnswer) {
        friends->SetInvisible(!player->UserStateBefore().base_info().isinvisible(), andShow(std::move(onAnswer)));
    }));
    Keep(View()->_toggleHideRoom->WhenPressed([=](ResultCallback onAnswer) {
        friends->HideInRoom(!player->UserStateBefore().base_info().hideplaying(), andShow(std::move(onAnswer)));
    }));
    ShowSwitches();
    Keep(GetFeature<QuibbBuddyFeature>()->OnSwitchTutorialStarted.Subscribe(
        [this](QuibbStep step) { ShowGuide(step); }));
}

void FriendsPopupController::ShowOnline() {
    const auto buddies = GetFeature<BuddyFeature>();
    // With 3 of 12 unblocked friends online, this shows " 3/12 online".
    View()->_onlineUsers->SetText(
        stage::Format(" {0}/{1} online", buddies->GetOnlineCount(), buddies->GetUnblockedCount()));
}

// Draws what the player state holds now, also after a failed request. In that case the switch
// simply keeps showing the stored value.
void FriendsPopupController::ShowSwitches() {
    const auto& player = GetFeature<UserStateFeature>()->UserStateBefore().base_info();
    View()->_toggleInvisibleOn->SetActive(player.isinvisible());
    View()->_toggleInvisibleOff->SetActive(!player.isinvisible());
    View()->_toggleHideRoomOn->SetActive(player.hideplaying());
    View()->_toggleHideRoomOff->SetActive(!player.hideplaying());
    // Hide the switch for the room if the player is invisible: then friends see no room anyway.
    View()->_toggleHideRoom->GetObject().SetActive(!player.isinvisible());
    // Enables both buttons, whichever was pressed, and even the hidden one, so that it works when
    // it appears again.
    for (const auto& button : {View()->_toggleInvisible, View()->_toggleHideRoom}) button->SetInteractable(true);
}

// Relies on ShowSwitches() having run, because the visibility of the room switch tells whether the
// player is invisible.
void FriendsPopupController::ShowGuide(QuibbStep step) {
    // If the player is invisible, skip the guides about the switches: the player has already used one, and the other is
    // hidden.
    if (!View()->_toggleHideRoom->GetObject().IsActive()) return GetFeature<QuibbBuddyFeature>()->SkipSwitches();
    // Steps other than HideLocation point to the switch for invisibility.
    const auto& button = step == QuibbStep::HideLocation ? View()->_toggleHideRoom : View()->_toggleInvisible;
    GetFeature<QuibbBuddyFeature>()->ShowGuide(step, {button->GetRect()});
}

}  // namespace Engine
