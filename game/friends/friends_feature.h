// Shows what friends are doing, takes the player to them, and hides the player from them.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "framework/core/base_feature.h"
#include "framework/core/command_queue.h"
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
struct GameContentRoom;

class FriendsFeatureConfig final : public BaseFeatureConfig {
public:
    stage::Color FriendDescription, FriendInRoom, FriendOnline;
    // Whether the user id is shown beside each friend's name.
    bool IsDebugMode = false;
    STAGE_DESCRIBE(
        FriendsFeatureConfig, (BaseFeatureConfig), FriendDescription, FriendInRoom, FriendOnline, IsDebugMode)
};

struct FriendStatus {
    std::string Status;
    stage::Color StatusColor{1, 1, 1, 1};
};

// Functions for a group of rooms: those in the lobby, or those of sagas.
struct RoomAccess {
    std::function<bool(const GameContentRoom&)> IsOpen;
    // Takes the player to the screen where they can enter the room.
    std::function<void(const GameContentRoom&, const ResultCallback& onComplete)> Show;
};

class FriendsFeature final : public BaseFeature {
public:
    // Set by LobbyRoomFeature and SagaFeature.
    RoomAccess LobbyRooms, SagaRooms;

    // Calls back when the popup is visible.
    void ShowFriendsPopup(ResultCallback onComplete = {});

    FriendStatus GetFriendStatus(const BuddyUser& buddy) const;
    // Returns an empty string if there is no such room.
    std::string GetRoomName(int roomId) const;

    // Takes the player to the room where a friend is playing. Leaves the current room first.
    void JoinRoomInstance(int roomId, const std::string& instanceId);

    // SetInvisible hides from friends that the player is online, HideInRoom hides only where they are playing. Both
    // call back when the server has answered.
    void SetInvisible(bool isInvisible, ResultCallback onComplete = {});
    void HideInRoom(bool hidePlaying, ResultCallback onComplete = {});

    bool IsDebugMode() const { return _config->IsDebugMode; }

private:
    void Initialize() override;

    void ShowLoadingScreen();
    // Goes to the lobby, because the friend's room can be joined only from there. Leaves the current room first, if
    // there is one.
    void GoThroughLobby();
    void GoToLobby();
    void OnStateReached(const FSMState& state);
    void JoinRoom();
    // Hides the loading screen, and tells the player if the friend's room couldn't be joined.
    void FinishJoining(const Result<>& joined);

    std::shared_ptr<const FriendsFeatureConfig> _config;
    struct {
        int RoomId = 0;
        std::string InstanceId;
    } _destination;
    CommandQueue _invisibility, _hiding;
    stage::Subscription _untilLobby;
    std::shared_ptr<LoadingScreenController> _loadingScreen;
    // Popups wait while the player passes through the lobby on the way to the friend's room. This callback lets them
    // open again: call it when the attempt to join has ended. Null at all other times.
    ResultCallback _onJoined;
};

}  // namespace Engine
