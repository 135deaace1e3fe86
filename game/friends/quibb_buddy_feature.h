// The Messenger as a friend. When the player has reached a certain level, he sends them a friend request. A short
// tutorial then explains how to accept it, how to chat, how to play a round together, and how to hide from friends. His
// request and his place among the friends exist only in the client; the server doesn't know of them.
#pragma once

#include <initializer_list>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/core/timer_service.h"
#include "framework/engine.h"
#include "protocol/cmdDataNewPlayerJoin.pb.h"
#include "stage/core/event.h"
#include "stage/scene/transform.h"

namespace Foundation {
class LoadingScreenController;
}

namespace Engine {

class QuibbBuddyConfig final : public BaseFeatureConfig {
public:
    int MinLevelForTutorial = 10;
    // How many seconds the Messenger waits before he goes to his room, so that the player can read his first message.
    float TooltipMessageReadDelay = 5;
    std::string QuibbName = "Quibb";
    int QuibbId = 42, QuibbLevel = 999, RoomId = 11;
    std::string RoomInstanceId = "-1", SessionId = "-1", FirstMessageId = "Welcome Message";
    // The parts of the Messenger's first message, before and after the player's name.
    std::string FirstGreeting = "Hey ", NiceToMeet;
    STAGE_DESCRIBE(QuibbBuddyConfig, (BaseFeatureConfig), MinLevelForTutorial, TooltipMessageReadDelay, QuibbName,
        QuibbId, QuibbLevel, RoomId, RoomInstanceId, SessionId, FirstMessageId, FirstGreeting, NiceToMeet)
};

// The steps of the tutorial, in order. Each is a guide, and is done once the player has seen it.
enum class QuibbStep { LobbyRequest, Request, Joined, JoinRoom, HideLocation, Invisible };

class QuibbBuddyFeature final : public BaseFeature {
public:
    // Raised when the friend request has arrived and the player is in the lobby.
    stage::Event<> OnTutorialStarted;
    // Raised when the friends' popup is open. Passes the step of the tutorial that explains one of the switches there.
    stage::Event<QuibbStep> OnSwitchTutorialStarted;

    bool IsQuibbOn() const { return _isOn; }
    bool IsTutorialAvailable(QuibbStep step) const;
    // Whether the player still has to finish the tutorial. Until they have, the Messenger is the first in the list of
    // friends. Afterwards he is the last.
    bool IsTutorialActive() const { return IsTutorialAvailable(QuibbStep::Invisible); }
    bool IsQuibbJoined() const { return !IsTutorialAvailable(QuibbStep::Joined); }
    // The id and the room have default values, in case the configuration contains 0.
    int GetQuibbId() const { return _config->QuibbId != 0 ? _config->QuibbId : 42; }
    bool IsQuibb(int userId) const { return userId == GetQuibbId(); }
    int GetQuibbRoomId() const { return _config->RoomId != 0 ? _config->RoomId : 11; }
    // The id of the chat with the Messenger, which is the same for all players.
    const std::string& GetSessionId() const { return _config->SessionId; }

    // Continues the tutorial where the player left off. Call it when the lobby is open.
    void GetInitialData();
    // Adds the Messenger to the friends. He is online until the tutorial is finished.
    void AddQuibbBot();
    // Takes the player to the Messenger's room, where he is playing as well.
    void PlayWithQuibb();

    // Shows the guide of a step if it is due.
    void ShowGuide(QuibbStep step, std::vector<stage::Ref<stage::RectTransform>> targets);
    // Marks the guides about the switches as seen, because the player already knows the switches.
    void SkipSwitches();

private:
    void Initialize() override;

    // Returns the Messenger's entry in the list of players, as if he had joined the room like any other.
    pellavo::NewPlayerJoin GetQuibbLeaderboardRecord() const;
    void WaitForLevel();
    // Sends the friend request as soon as letters and friends have been fetched and no popup is open.
    void AskToBeFriends();
    void PointAtRequest();
    void CreateRequest(ResultCallback onShown = {});
    void SendGreeting();
    void SendQuibbToRoom();
    void SetInRoom(bool isInRoom);
    void ShowFriends(ResultCallback onComplete = {});
    void ShowSwitch(QuibbStep step);
    void Skip(std::initializer_list<QuibbStep> steps);

    std::shared_ptr<const QuibbBuddyConfig> _config;
    bool _isOn = false;
    stage::Subscription _waiting, _untilLobby;
    std::shared_ptr<LoadingScreenController> _pause;
};

}  // namespace Engine
