/*
 * Fills the list of friends and the list of blocked players, and carries out the actions of their
 * rows. Events only mark the friends list as stale; the next frame collects friends and requests,
 * orders them and hands them to the pool. When a row gets its data, it calls back into the
 * controller, which works out the status, the buttons and the guide. Requests whose answer is
 * pending are kept by message id, so their buttons stay disabled even if they move to another row.
 * The list of blocked players is simpler: it is rebuilt at once on each event.
 */
#include "game/friends/popup/friends_list.h"

#include <chrono>

#include "framework/core/mono_service.h"
#include "framework/states/fsm.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/friends/buddy_feature.h"
#include "game/friends/friends_feature.h"
#include "game/friends/popup/friend_order.h"
#include "game/friends/popup/side_panel.h"
#include "game/friends/private_chat_feature.h"
#include "game/friends/quibb_buddy_feature.h"
#include "game/mail/inbox_feature.h"
#include "game/mail/mail_message.h"
#include "game/player/user_state_feature.h"
#include "game/round/room_feature.h"
#include "game/session/server_time_service.h"
#include "game/session/state_ids.h"
#include "stage/system/text.h"

namespace Engine {

STAGE_REGISTER(FriendBoxView);
STAGE_REGISTER(BlockedBoxView);
STAGE_REGISTER(FriendsPool);
STAGE_REGISTER(BlockedPool);
REGISTER_SCREEN(FriendsListView, FriendsListController);
REGISTER_SCREEN(BlockedListView, BlockedListController);

namespace {

// Uses the last name if the name is empty, and a general name if both are.
std::string NameOf(const std::string& name, const std::string& lastName) {
    return !name.empty() ? name : !lastName.empty() ? lastName : "Bingo Player";
}

// Capitalizes a name: the names of blocked players are stored in lower case.
std::string Capitalize(std::string_view name) {
    std::string text;
    // A letter is a capital at the start and after a space: "anna maria" becomes "Anna Maria".
    // NextCharacter() has to take the character off the front of the name, because the loop ends
    // when the name is empty.
    for (bool isFirst = true; !name.empty(); isFirst = text.back() == ' ') {
        std::string letter;
        stage::AppendCharacter(letter, stage::NextCharacter(name));
        text += isFirst ? stage::ToUpper(letter) : letter;
    }
    return text;
}

// Removes the rows of friend requests and blocked players that are gone. Reusing such a row for the next player would
// be wrong: a second tap on the same place would press one of the next player's buttons.
template <class TPool, class TIsThere>
void RemoveMissingRows(TPool& pool, const TIsThere& isThere) {
    const auto rows = pool.Data();
    // Goes from the last row to the first, so that removing a row doesn't shift the indexes of the
    // rows still to be checked.
    for (int row = static_cast<int>(rows.size()) - 1; row >= 0; --row)
        if (!isThere(*rows[static_cast<std::size_t>(row)])) pool.RemoveAt(row);
}

}  // namespace

void FriendBoxView::OnDataInjected() {
    const BuddyUser& buddy = *Data();
    PlayerPicture face = buddy.Picture();
    // The Messenger has no passport to open.
    if (!GetFeature<QuibbBuddyFeature>()->IsQuibb(buddy.UserId)) face.UserId = buddy.UserId;
    _profilePictureView->Show(face);
    _level->SetText(std::to_string(buddy.Level));
    // Calling an empty std::function would throw, so a row without a callback shows just its
    // picture and level.
    if (OnViewDataUpdated) OnViewDataUpdated(*this);
}

// Sets each part explicitly to shown or hidden, because the row may have shown someone else
// before. A part that was set in one case only could keep the previous player's state.
void FriendBoxView::ShowState(
    const std::string& name, const FriendStatus& status, bool canJoin, bool isChosen, bool isWaiting) {
    const bool isAsking = Data()->IsMessageRequest();
    _name->SetText(name);
    _description->SetText(status.Status);
    _description->SetColor(status.StatusColor);
    _description->GetObject().SetActive(!status.Status.empty());
    _bgRequest->SetActive(isAsking);
    _bgChosen->SetActive(isChosen);
    for (const auto& button : {_add, _remove}) {
        button->GetObject().SetActive(isAsking);
        button->SetInteractable(!isWaiting);
    }
    _chat->GetObject().SetActive(!isAsking);
    _joinRoom->GetObject().SetActive(!isAsking && canJoin);
    // Requests have no counter, and neither does the friend whose chat is open.
    const int unread = isAsking || isChosen ? 0 : Data()->UnreadCount;
    _counterObject->SetActive(unread > 0);
    _unreadCounter->SetText(std::to_string(unread));
}

void BlockedBoxView::OnDataInjected() {
    _profilePictureView->Show(
        {.PictureId = Data()->ProfilePicture, .Fbuid = Data()->Fbuid, .FileName = Data()->ProfileImageName});
    _name->SetText(Capitalize(NameOf(Data()->Name, Data()->LastName)));
    // The row may be reused for another player, so the button has to work again whatever state the
    // previous one left it in.
    _removeButton->SetInteractable(true);
}

void FriendsListController::OnViewLoaded() {
    // Has to be set before the pool creates its first rows, because rows get their callback and
    // click handlers in Prepare(). The first rows come with the first update, after this method.
    View()->_friends->OnNewElement = [this](FriendBoxView& box) { Prepare(box); };
    // Takes any arguments, so the same handler fits events with different parameters.
    const auto refresh = [this](auto&&...) { Refresh(); };
    const auto buddies = GetFeature<BuddyFeature>();
    const auto chat = GetFeature<PrivateChatFeature>();
    Keep(View()->_searchBox->OnValueChanged.Subscribe([this](const std::string&) {
        // Scroll to the top, so that the player sees the first search results.
        View()->_friends->ResetPosition();
        Refresh();
    }));
    Keep(GetFeature<InboxFeature>()->OnMessageCountChanged.Subscribe(refresh));
    Keep(buddies->OnBuddiesFetched.Subscribe(refresh));
    Keep(buddies->OnBuddyAddedEvent.Subscribe(refresh));
    Keep(buddies->OnBuddyDeletedEvent.Subscribe(refresh));
    Keep(buddies->OnBuddyOnlineChangedEvent.Subscribe(refresh));
    Keep(buddies->OnBuddyRoomChangedEvent.Subscribe(refresh));
    Keep(buddies->OnBuddyLevelChangedEvent.Subscribe(refresh));
    Keep(buddies->OnUserBlocked.Subscribe(refresh));
    Keep(buddies->OnUserUnblocked.Subscribe(refresh));
    Keep(chat->OnUnreadCountChange.Subscribe(refresh));
    Keep(chat->OnCompanionChanged.Subscribe(refresh));
    // Clears the mark before updating, so that a Refresh() during the update isn't lost but leads
    // to another one in the next frame. The mark starts as true, which fills the list for the
    // first time.
    Keep(GetMonoService()->OnUpdate.Subscribe([this](double) {
        if (std::exchange(_isStale, false)) UpdateAll();
    }));
}

void FriendsListController::UpdateAll() {
    const auto player = GetFeature<UserStateFeature>();
    auto friends = GetFeature<BuddyFeature>()->Friends();
    // Runs before the requests are added, so it affects friends only.
    std::erase_if(friends, [&](const auto& buddy) { return player->IsUserBlocked(buddy->UserId); });
    // Requests come from the inbox as letters. Each is turned into a BuddyUser, so that it can
    // share the list and the row type with friends.
    for (const auto& letter : GetFeature<InboxFeature>()->GetMessages("buddy"))
        friends.push_back(std::make_shared<const BuddyUser>(BuddyUser::Of(*letter)));
    const auto quibb = GetFeature<QuibbBuddyFeature>();
    friends = ArrangeFriends(std::move(friends), {.Search = View()->_searchBox->GetText(),
                                                     .Now = GetService<ServerTimeService>()->Timestamp(),
                                                     .MascotId = quibb->GetQuibbId(),
                                                     .IsMascotFirst = quibb->IsTutorialActive()});
    View()->_empty->SetActive(friends.empty());
    // Has to run before Replace(), while the rows still show the old data. A friend's row has no
    // message id and may be reused. A request's row stays only while its message is among the new
    // entries, so a search that filters it out removes it too.
    RemoveMissingRows(*View()->_friends, [&](const BuddyUser& shown) {
        return shown.MailMessageId.empty() ||
               std::ranges::count(friends, shown.MailMessageId, [](const auto& buddy) { return buddy->MailMessageId; });
    });
    View()->_friends->Replace({friends.begin(), friends.end()});
}

// Runs once for a new row, not once for each player it shows. The handlers therefore keep the row
// and read its data at the time of the click; keeping the BuddyUser itself would act on whoever
// was shown first.
void FriendsListController::Prepare(FriendBoxView& box) {
    box.OnViewDataUpdated = [this](FriendBoxView& changed) { ShowState(changed); };
    const auto onClick = [&](const stage::Ref<ExtendedButton>& button,
                             void (FriendsListController::*act)(const BuddyUser&)) {
        // Copies the method pointer, because the parameter is gone by the time of a click.
        Keep(button->OnClick.Subscribe([this, &box, act] { (this->*act)(*box.Data()); }));
    };
    onClick(box._joinRoom, &FriendsListController::JoinRoom);
    onClick(box._add, &FriendsListController::Accept);
    onClick(box._remove, &FriendsListController::Dismiss);
    Keep(box._chat->OnClick.Subscribe([this, &box] {
        const auto chat = GetFeature<PrivateChatFeature>();
        // A tap on the friend whose chat is already open does nothing.
        if (chat->Companion() != box.Data()->UserId) chat->OpenPrivateChat(box.Data()->UserId);
    }));
}

// Combines the row's data with what other features know: the status, the player's own room, the
// open chat and the pending answers.
void FriendsListController::ShowState(FriendBoxView& box) {
    const BuddyUser& buddy = *box.Data();
    const auto friends = GetFeature<FriendsFeature>();
    const auto room = GetFeature<RoomFeature>()->Data();
    // Counts the room only while the player is really in it. If room 7 is still stored but the
    // client is in another state, this is 0, and a friend in room 7 can be joined.
    const int ownRoom = room && GetService<ClientFSM>()->CurrentState()->Is(StateId::Room) ? room->RoomId : 0;
    std::string name = NameOf(buddy.Name, buddy.LastName);
    if (friends->IsDebugMode()) name += " [" + std::to_string(buddy.UserId) + "]";
    // A request is not marked as chosen, even if its sender has the same id as the companion of
    // the open chat.
    box.ShowState(name, friends->GetFriendStatus(buddy), buddy.IsInTheRoom() && buddy.BuddyRoom.RoomId != ownRoom,
        GetFeature<PrivateChatFeature>()->Companion() == buddy.UserId && !buddy.IsMessageRequest(),
        _waiting.contains(buddy.MailMessageId));
    // Comes after the row's state is set, because the guide depends on whether the join button is
    // active.
    if (GetFeature<QuibbBuddyFeature>()->IsQuibb(buddy.UserId)) ShowGuide(box);
}

// Picks the guide from the state of the mascot's row: answer the request, then join the room, and
// otherwise open the chat.
void FriendsListController::ShowGuide(FriendBoxView& box) {
    const auto quibb = GetFeature<QuibbBuddyFeature>();
    // Don't show a guide for the list while a chat covers it.
    const auto* const chat = View()->GetObject().FindInParents<SidePanel>();
    // A list that isn't inside a side panel has nothing to cover it, so the guide is shown.
    if (chat && chat->IsCovering()) return;
    if (box.Data()->IsMessageRequest()) quibb->ShowGuide(QuibbStep::Request, {box._add->GetRect()});
    else if (box._joinRoom->GetObject().IsActive()) quibb->ShowGuide(QuibbStep::JoinRoom, {box._joinRoom->GetRect()});
    else quibb->ShowGuide(QuibbStep::Joined, {box._chat->GetRect()});
}

void FriendsListController::JoinRoom(const BuddyUser& buddy) {
    const auto quibb = GetFeature<QuibbBuddyFeature>();
    // Other friends are joined directly by room and instance. For the mascot, the game with it
    // starts in a callback, which the room feature gets together with the room's id.
    if (!quibb->IsQuibb(buddy.UserId))
        return GetFeature<FriendsFeature>()->JoinRoomInstance(buddy.BuddyRoom.RoomId, buddy.BuddyRoom.InstanceId);
    GetFeature<RoomFeature>()->AskBeforeLeavingFor(buddy.BuddyRoom.RoomId, [quibb] { quibb->PlayWithQuibb(); });
}

void FriendsListController::Accept(const BuddyUser& buddy) {
    const auto inbox = GetFeature<InboxFeature>();
    // The row is marked as waiting while the arguments are evaluated, so before the request is
    // sent. An answer that comes at once therefore still finds the id to erase.
    if (!GetFeature<QuibbBuddyFeature>()->IsQuibb(buddy.UserId))
        return inbox->ClaimRequest(buddy.MailMessageId, "accept", DisableUntilAnswered(buddy.MailMessageId));
    // The mascot's request is not claimed through the inbox: it is just taken off the list, and
    // the bot is added instead.
    inbox->RemoveMessageFromList(buddy.MailMessageId);
    GetFeature<QuibbBuddyFeature>()->AddQuibbBot();
}

void FriendsListController::Dismiss(const BuddyUser& buddy) {
    const auto inbox = GetFeature<InboxFeature>();
    // Like in Accept(), the mascot's request leaves the list without waiting for an answer.
    if (GetFeature<QuibbBuddyFeature>()->IsQuibb(buddy.UserId)) inbox->RemoveMessageFromList(buddy.MailMessageId);
    else inbox->Dismiss({buddy.MailMessageId}, DisableUntilAnswered(buddy.MailMessageId));
}

// Works with a copy of the message id and not with the row, which may show someone else when the
// answer arrives. Both refreshes take effect in the next update, where ShowState() looks the id
// up.
ResultCallback FriendsListController::DisableUntilAnswered(const std::string& messageId) {
    _waiting.insert(messageId);
    Refresh();
    return WhileAlive([this, messageId](const Result<>& answer) {
        _waiting.erase(messageId);
        Refresh();
        if (answer.Failed()) GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
    });
}

void BlockedListController::OnViewLoaded() {
    // Has to be set before the UpdateAll() at the end of this method, which may create the first
    // rows. As in the friends list, the handler reads the row's data when the button is pressed.
    View()->_blocked->OnNewElement = [this](BlockedBoxView& box) {
        Keep(box._removeButton->WhenPressed([this, &box](ResultCallback onAnswer) {
            GetFeature<BuddyFeature>()->RequestToUnblockBuddy(box.Data()->UserId, std::move(onAnswer));
        }));
    };
    const auto update = [this](auto&&...) { UpdateAll(); };
    Keep(View()->_searchBox->OnValueChanged.Subscribe([this](const std::string&) {
        View()->_blocked->ResetPosition();
        UpdateAll();
    }));
    Keep(GetFeature<BuddyFeature>()->OnUserBlocked.Subscribe(update));
    Keep(GetFeature<UserStateFeature>()->OnRemoveBlockedUser.Subscribe(update));
    // Nothing else fills the list until the first event or search.
    UpdateAll();
}

void BlockedListController::UpdateAll() {
    const std::string& wanted = View()->_searchBox->GetText();
    const auto place = [&](const auto& user) { return stage::FindIgnoringCase(user->Name, wanted); };
    BlockedPool::List found;
    // Moves the entries out of the list, which requires GetBlockedList() to return a list of its
    // own and not the stored one.
    for (BlockedUser& user : GetFeature<UserStateFeature>()->GetBlockedList())
        found.push_back(std::make_shared<const BlockedUser>(std::move(user)));
    std::erase_if(found, [&](const auto& user) { return !place(user); });
    // An earlier match comes first, then the name decides: a search for "an" puts "anna" before
    // "joan". The names are compared as they are stored.
    std::ranges::stable_sort(found, {}, [&](const auto& user) { return std::pair(place(user), user->Name); });
    View()->_empty->SetActive(found.empty());
    RemoveMissingRows(*View()->_blocked, [&](const BlockedUser& shown) {
        return std::ranges::count(found, shown.UserId, [](const auto& user) { return user->UserId; });
    });
    // Has to be last, because the steps above still read the list that is moved away here.
    View()->_blocked->Replace(std::move(found));
}

}  // namespace Engine
