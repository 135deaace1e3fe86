// What friends do at the moment, and the way to them.
#pragma once

#include <memory>
#include <string>

#include "framework/core/base_feature.h"
#include "framework/core/one_by_one.h"
#include "framework/core/result.h"
#include "framework/engine.h"
#include "stage/core/event.h"
#include "stage/core/geometry.h"

namespace Foundation {
class FSMState;
class LoadingScreenController;
}  // namespace Foundation

namespace Engine {

struct BuddyUser;

class FriendsFeatureConfig final : public BaseFeatureConfig {
public:
    stage::Color FriendDescription, FriendInRoom, FriendOnline;
    // Behind each name stands his number.
    bool IsDebugMode = false;
    STAGE_DESCRIBE(
        FriendsFeatureConfig, (BaseFeatureConfig), FriendDescription, FriendInRoom, FriendOnline, IsDebugMode)
};

struct FriendStatus {
    std::string Status;
    stage::Color StatusColor{1, 1, 1, 1};
};

class FriendsFeature final : public BaseFeature {
public:
    // Calls back when it is seen.
    void ShowFriendsPopup(ResultCallback onComplete = {});

    FriendStatus GetFriendStatus(const BuddyUser& buddy) const;
    // Empty when the content has no such room.
    std::string GetRoomName(int roomId) const;

    // Takes the player to where a friend plays, out of any room that he is in.
    void JoinRoomInstance(int roomId, const std::string& instanceId);

    // Friends don't see that he is here; or they don't see where he plays. They call back when the server has answered.
    void SetInvisible(bool isInvisible, ResultCallback onComplete = {});
    void HideInRoom(bool hidePlaying, ResultCallback onComplete = {});

    bool IsDebugMode() const { return _config->IsDebugMode; }

private:
    void Initialize() override;

    void ShowLoadingScreen();
    // Rooms are left for the lobby, and entered from there.
    void GoThroughLobby();
    void GoToLobby();
    void OnStateReached(const FSMState& state);
    void JoinRoom();
    // With a word to the player when he has not got there.
    void EndJourney(const Result<>& joined);

    std::shared_ptr<const FriendsFeatureConfig> _config;
    struct {
        int RoomId = 0;
        std::string InstanceId;
    } _destination;
    OneByOne _invisibility, _hiding;
    stage::Subscription _untilLobby;
    std::shared_ptr<LoadingScreenController> _loadingScreen;
    // When the lobby only lies on the way.
    ResultCallback _onJoined;
};

}  // namespace Engine
