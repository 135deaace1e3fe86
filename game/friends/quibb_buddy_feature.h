// The Messenger, who is everybody's first friend. From some level on he asks to be one, and shows what friends are good
// for: in his request, his chat, and a round beside him. He lives in the game alone; no server knows of all this.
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
    // Seconds to read his first line, before he goes to his room.
    float TooltipMessageReadDelay = 5;
    std::string QuibbName = "Quibb";
    int QuibbId = 42, QuibbLevel = 999, RoomId = 11;
    std::string RoomInstanceId = "-1", SessionId = "-1", FirstMessageId = "Welcome Message";
    // Before and after the player's name.
    std::string FirstGreeting = "Hey ", NiceToMeet;
    STAGE_DESCRIBE(QuibbBuddyConfig, (BaseFeatureConfig), MinLevelForTutorial, TooltipMessageReadDelay, QuibbName,
        QuibbId, QuibbLevel, RoomId, RoomInstanceId, SessionId, FirstMessageId, FirstGreeting, NiceToMeet)
};

// What he shows, in this order. Each is a guide, and done once it was seen.
enum class QuibbStep { LobbyRequest, Request, Joined, JoinRoom, HideLocation, Invisible };

class QuibbBuddyFeature final : public BaseFeature {
public:
    // His request has come.
    stage::Event<> OnTutorialStarted;
    // The friends' popup is open, and shows one of its switches.
    stage::Event<QuibbStep> OnSwitchTutorialStarted;

    bool IsQuibbOn() const { return _isOn; }
    bool IsTutorialAvailable(QuibbStep step) const;
    // Then he stands at the top of the friends, later at the end.
    bool IsTutorialActive() const { return IsTutorialAvailable(QuibbStep::Invisible); }
    bool IsQuibbJoined() const { return !IsTutorialAvailable(QuibbStep::Joined); }
    // A configuration may leave out who he is, and where he plays.
    int GetQuibbId() const { return _config->QuibbId != 0 ? _config->QuibbId : 42; }
    bool IsQuibb(int userId) const { return userId == GetQuibbId(); }
    int GetQuibbRoomId() const { return _config->RoomId != 0 ? _config->RoomId : 11; }
    // Of the chat with him, which everybody has.
    const std::string& GetSessionId() const { return _config->SessionId; }

    // Goes on where the player has stopped. When he has come into the lobby.
    void GetInitialData();
    // Here as long as he has something to show.
    void AddQuibbBot();
    // Into his room, with him.
    void PlayWithQuibb();
    // As if he had joined like everybody else.
    pellavo::NewPlayerJoin GetQuibbLeaderboardRecord() const;

    // Nothing happens unless it is due.
    void ShowGuide(QuibbStep step, std::vector<stage::Ref<stage::RectTransform>> targets);
    // The player knows them.
    void SkipSwitches();

private:
    void Initialize() override;

    void WaitForLevel();
    // As soon as mail and friends are there, and no popup.
    void AskToBeFriends();
    void PointAtRequest();
    void CreateRequest(ResultCallback onShown = {});
    void SayHello();
    void GoToHisRoom();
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
