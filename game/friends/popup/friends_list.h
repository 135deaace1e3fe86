// The two lists of the friends' popup: one with friends and friend requests, one with blocked players.
#pragma once

#include <functional>
#include <set>

#include "framework/engine.h"
#include "framework/ui/lists/pooled_list.h"
#include "framework/ui/view_controller.h"
#include "game/friends/buddy_user.h"
#include "game/player/blocked_user.h"
#include "game/player/profile_picture.h"
#include "stage/screen/text.h"
#include "stage/widgets/input_field.h"

namespace Foundation {
class ExtendedButton;
}

namespace Engine {

struct FriendStatus;

// The row of a friend, or of a friend request.
class FriendBoxView final : public BaseView<const BuddyUser> {
public:
    // Called when the row shows another player, or new data about the same one.
    std::function<void(FriendBoxView&)> OnViewDataUpdated;

    stage::Ref<ExtendedButton> _chat, _joinRoom, _add, _remove;

    // `canJoin`: the friend is playing in another room. `isChosen`: the chat with them is open. `isWaiting`: the player
    // has answered the friend request, but the server hasn't confirmed it yet.
    void ShowState(const std::string& name, const FriendStatus& status, bool canJoin, bool isChosen, bool isWaiting);

private:
    void OnDataInjected() override;

    stage::Ref<ProfilePictureView> _profilePictureView;
    stage::Ref<stage::Text> _name, _description, _level, _unreadCounter;
    stage::Ref<stage::Object> _counterObject, _bgRequest, _bgChosen;

    STAGE_DESCRIBE(FriendBoxView, (BaseView<const BuddyUser>), _chat, _joinRoom, _add, _remove, _profilePictureView,
        _name, _description, _level, _unreadCounter, _counterObject, _bgRequest, _bgChosen)
};

class BlockedBoxView final : public BaseView<const BlockedUser> {
public:
    stage::Ref<ExtendedButton> _removeButton;

private:
    void OnDataInjected() override;

    stage::Ref<ProfilePictureView> _profilePictureView;
    stage::Ref<stage::Text> _name;

    STAGE_DESCRIBE(BlockedBoxView, (BaseView<const BlockedUser>), _removeButton, _profilePictureView, _name)
};

using FriendBoxes = PooledLayoutController<const BuddyUser, FriendBoxView>;
class FriendsPool final : public FriendBoxes {
    STAGE_DESCRIBE(FriendsPool, (FriendBoxes))
};
using BlockedBoxes = PooledLayoutController<const BlockedUser, BlockedBoxView>;
class BlockedPool final : public BlockedBoxes {
    STAGE_DESCRIBE(BlockedPool, (BlockedBoxes))
};

class FriendsListView final : public SubView<> {
public:
    stage::Ref<FriendsPool> _friends;
    stage::Ref<stage::InputField> _searchBox;
    // The object that is shown if the list is empty.
    stage::Ref<stage::Object> _empty;
    STAGE_DESCRIBE(FriendsListView, (SubView<>), _friends, _searchBox, _empty)
};

class BlockedListView final : public SubView<> {
public:
    stage::Ref<BlockedPool> _blocked;
    stage::Ref<stage::InputField> _searchBox;
    stage::Ref<stage::Object> _empty;
    STAGE_DESCRIBE(BlockedListView, (SubView<>), _blocked, _searchBox, _empty)
};

class FriendsListController final : public BaseViewController<FriendsListView> {
    void OnViewLoaded() override;

    // Updates the list in the next frame, because several things often change at the same time.
    void Refresh() { _isStale = true; }
    void UpdateAll();
    void Prepare(FriendBoxView& box);
    void ShowState(FriendBoxView& box);
    void ShowGuide(FriendBoxView& box);

    void JoinRoom(const BuddyUser& buddy);
    void Accept(const BuddyUser& buddy);
    void Dismiss(const BuddyUser& buddy);
    // Disables the row of a friend request. The returned callback enables the row again, and shows an alert if the
    // server has not accepted the answer.
    ResultCallback DisableUntilAnswered(const std::string& messageId);

    bool _isStale = true;
    std::set<std::string> _waiting;
};

class BlockedListController final : public BaseViewController<BlockedListView> {
    void OnViewLoaded() override;
    void UpdateAll();
};

}  // namespace Engine
