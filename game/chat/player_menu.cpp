/*
 * Runs the menu that opens beside a chat line. InitPlayer stores the line's author, fills the view
 * and places it. The buttons then pass the stored author to the callbacks, which the owner must
 * set before a button can be pressed. A choice, a resized window or the Escape key hides the menu,
 * and the same view is used again for the next author.
 */
#include "game/chat/player_menu.h"

#include "framework/texts/player_texts.h"
#include "framework/ui/popups/popup_service.h"
#include "game/chat/player_menu_view.h"
#include "game/chat/room_chat_message_view.h"
#include "game/friends/buddy_feature.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/screen/surface.h"
#include "stage/widgets/input.h"

namespace Engine {

REGISTER_SCREEN(PlayerMenuView, PlayerMenuController);

void PlayerMenuController::OnViewLoaded() {
    const auto choose = [this](const stage::Ref<stage::Button>& button, std::function<void()> action) {
        if (!button) return;
        Keep(button->OnClick.Subscribe([this, action = std::move(action)] {
            // Hide first: if the action shows the menu again, hiding it afterwards would undo
            // that.
            View()->GetObject().Hide();
            action();
        }));
    };
    choose(View()->_blockUserBtn, [this] { OnBlockUser(_data); });
    choose(View()->_reportUserBtn, [this] { OnReportUser(_data); });
    choose(View()->_addUserBtn, [this] { OnAddUser(_data); });
    choose(View()->_filterUserButton, [this] { OnFilterUser(_data); });
    choose(View()->_unFilterUserButton, [this] { OnCloseUserFilterMode(); });
    // Hide the menu when the window's size changes: the chat line beside it may move.
    Keep(stage::Get<stage::Surface>().OnResized.Subscribe([this] { View()->GetObject().Hide(); }));
    // Handle the Escape key in the input phase. Otherwise the large chat behind the menu would take the key and close.
    Keep(stage::Get<stage::Loop>().At(stage::Phase::Input).Subscribe([this] { CloseByBackKey(); }));
    View()->GetObject().Hide();
}

// Leaves the key to others if the menu isn't visible or a popup is open, since the popup should
// react first.
void PlayerMenuController::CloseByBackKey() {
    auto& input = stage::Get<stage::Input>();
    if (!input.WasPressed(stage::Key::Escape) || !View()->GetObject().IsActiveInHierarchy() ||
        GetPopupService()->IsActiveAnyPopup())
        return;
    // Takes the key so that one press doesn't also close what lies behind the menu.
    input.Take(stage::Key::Escape);
    View()->GetObject().Hide();
}

void PlayerMenuController::InitPlayer(
    const stage::RectTransform& line, const BaseChatMessageData& data, int reportCooldown, bool isFilterOn) {
    // Keep a copy, because the buttons need the author later, when the caller's data may be gone.
    _data = data;
    PlayerMenuView& view = *View();
    view.GetObject().Show();
    view._profilePictureView->Show({.PictureId = data.ProfilePictureId, .Fbuid = data.Fbuid, .UserId = data.UserId});
    if (view._name) view._name->SetText(NameUtils::ForLabel(PrettifyUserName(data.UserName), std::string::npos));
    view._level->SetText("Level " + std::to_string(data.Level));
    const auto buddies = GetFeature<BuddyFeature>();
    // Offer this only for players who are neither friends nor about to become friends.
    view._addUserBtn->GetObject().SetActive(
        !buddies->IsYourBuddy(data.UserId) && !buddies->IsPendingToAddBuddy(data.UserId));
    view._filterUserButton->GetObject().SetActive(!isFilterOn);
    view._unFilterUserButton->GetObject().SetActive(isFilterOn);

    // Stop the timer of the previous author. If it had 10 seconds left and the new author has 60,
    // it would enable the button 50 seconds too early.
    if (_cooldown) std::exchange(_cooldown, {})->StopTimer();
    view._reportUserBtn->SetInteractable(reportCooldown <= 0);
    if (reportCooldown > 0)
        _cooldown = GetTimerService()->StartTimer(
            reportCooldown, WhileAlive([this] { View()->_reportUserBtn->SetInteractable(true); }), TimeMode::RealTime);
    SetPosition(line);
}

// Centres the menu on the right end of the line, at the line's height, then moves it as far as
// needed to fit into its parent. Both rectangles are in the parent's coordinates, so they can be
// compared.
void PlayerMenuController::SetPosition(const stage::RectTransform& line) {
    stage::RectTransform& menu = *View()->GetRect();
    const stage::RectTransform& whole = *menu.GetObject().Parent()->GetRect();
    const stage::Rect beside = line.BoundsIn(whole), room = whole.LocalRect();
    // Limits the menu's middle so that half its length fits on both sides. In a room from 0 to
    // 1000, a menu of 200 may have its middle between 100 and 900, so 950 becomes 900. If the menu
    // is longer than the room, the inner max makes both limits equal, as std::clamp needs a lower
    // limit that isn't above the upper one. The menu then starts at the room's edge and sticks out
    // at the other end.
    const auto inside = [](float middle, float length, float from, float room) {
        return std::clamp(middle, from + length / 2, std::max(from + length / 2, from + room - length / 2));
    };
    menu.SetLocalPosition({inside(beside.Max().x, menu.Width(), room.x, room.width),
        inside(beside.Center().y, menu.Height(), room.y, room.height)});
}

}  // namespace Engine
