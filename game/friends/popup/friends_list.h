// The two lists of the friends' popup: friends with those who would like to be some, and whom the player has blocked.
// Both follow the same search field.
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

// A friend, or somebody who asks to be one.
class FriendBoxView final : public BaseView<const BuddyUser> {
public:
    // It shows somebody else, or news of him.
    std::function<void(FriendBoxView&)> OnViewDataUpdated;

    stage::Ref<ExtendedButton> _chat, _joinRoom, _add, _remove;

    // `canJoin`: he plays somewhere else. `isChosen`: his chat is open. `isWaiting`: he has been answered, and the
    // server has not.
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
    // Seen when there is nobody.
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

    // In the next frame: often several things happen at once.
    void Refresh() { _isStale = true; }
    void UpdateAll();
    void Prepare(FriendBoxView& box);
    void ShowState(FriendBoxView& box);
    void ShowGuide(FriendBoxView& box);

    void JoinRoom(const BuddyUser& buddy);
    void Accept(const BuddyUser& buddy);
    void Dismiss(const BuddyUser& buddy);
    // The request rests until the server has answered; then the player is told, if it did not work.
    ResultCallback WhenAnswered(const std::string& messageId);

    bool _isStale = true;
    std::set<std::string> _waiting;
};

class BlockedListController final : public BaseViewController<BlockedListView> {
    void OnViewLoaded() override;
    void UpdateAll();
};

}  // namespace Engine
