// Knows which rooms and continents the player can see and enter, and which of them the lobby shows.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/engine.h"

namespace Foundation {
class LoadingScreenController;
}

namespace Engine {

class ContinentBackgroundController;
class LobbyRoomConfiguration;
class LobbyRoomIdConfig;
class RoomData;
struct GameContentContinent;
struct GameContentRoom;

// Functions that the lobby needs from the saga that the player is visiting. SagaFeature sets them.
struct SagaOfPlayer {
    std::function<bool()> IsThere;
    // The name of the saga's background. Empty if there is none.
    std::function<std::string()> Background;
    // Takes the player back to the lobby.
    std::function<void(const ResultCallback& onComplete)> Leave;
};

class LobbyRoomFeature final : public BaseFeature {
public:
    static constexpr int NoRoom = -1;

    Engine::SagaOfPlayer SagaOfPlayer;

    // Raised when a continent was set, even if the lobby shows it already.
    stage::Event<> OnContinentUpdated;

    // Loads the look of each room's postcard. Only staff accounts see a postcard for a room without a file
    // "LobbyRoomId_<ID>".
    void LoadConfigs(ResultCallback onComplete, bool onlyTutorialRoom);
    // Calls LoadConfigs. A new player only waits for the tutorial room: the other rooms load in the background.
    void LoadRoomConfigs(ResultCallback onComplete);
    const std::map<int, std::shared_ptr<const LobbyRoomIdConfig>>& RoomConfigs() const { return _roomConfigs; }

    // Finds the continent and the room where the player was last. Fails only if the catalogue has no continent that the
    // lobby can show.
    void Init(ResultCallback onComplete);

    // The continent that the lobby shows. Must not be called before Init.
    const GameContentContinent& Continent() const { return *_continent; }
    // The room whose postcard should be in front. NoRoom or 0 if it may be any.
    int RoomId() const { return _roomId; }
    // The server's instance of the room where the player had a seat last, for analytics.
    const std::string& InstanceId() const { return _instanceId; }
    const LobbyRoomConfiguration& Configuration() const;

    // Returns the continent's rooms that have a postcard, in the catalogue's order. During the tutorial, returns only
    // the tutorial's room.
    std::vector<const GameContentRoom*> FilterRooms(const GameContentContinent& continent) const;
    // An available room exists for this player and this version of the game. A showable room also has a postcard, and
    // is open or opens soon. A playable room is open, but the player may still lack the level for it: see IsRoomLocked.
    // Staff accounts (`IsSystemUser`) see and enter more rooms than others.
    bool IsRoomAvailable(const GameContentRoom& room) const;
    bool IsRoomShowable(const GameContentRoom& room) const;
    bool IsRoomPlayable(const GameContentRoom& room, bool includeSystemUserCheck) const;
    // Whether the room is already open on this platform, but not yet on all others.
    bool IsRoomPlayableOnlyOnWebappOrAllExceptFacebook(const GameContentRoom& room) const;
    bool IsEarlyAccessAvailable() const;
    bool IsVersionValid(const GameContentRoom& room) const;
    // Returns the room's closing time as Unix time in milliseconds. 0 if the room closes in more than 30 days or never,
    // or if it can't be entered.
    std::int64_t ClosesSoonAt(const GameContentRoom& room) const;
    // Whether the player lacks the level or the achievement that opens the room.
    bool IsRoomLocked(int roomId) const;
    // Whether the player can't enter any room of the continent yet.
    bool IsContinentLocked(int continentId) const;
    // Returns the continent that opens at exactly this level, or null.
    const GameContentContinent* TryGetContinentUnlockAtLevel(int level) const;

    void SetContinent(int continentId, int roomId, const ResultCallback& onComplete = {});
    // Calls SetContinent and fades to the background of the continent, unless the lobby shows it already.
    void SetContinentActionButton(int continentId, const ResultCallback& onComplete = {});
    // Both functions set the image behind the whole screen. The first one shows the current continent if `continentId`
    // is below 1. The second one shows the background of room `roomId`, or that of the continent if the room has none.
    void SetContinentBackground(int continentId, ResultCallback onComplete = {});
    void SetContinentBackground(int continentId, bool enableTransition, int roomId, ResultCallback onComplete);

    // Return to the lobby from any state, and leave the room first if the player is in one. In the lobby itself,
    // GoToLobby only calls back.
    void GoToLobby(ResultCallback onComplete = {});
    void GoToLobbyContinent(int continentId, ResultCallback onComplete = {});

private:
    void Initialize() override;
    void OnDispose() override;

    const GameContentContinent* FindContinent(int continentId) const;
    // Whether the player still needs an achievement to enter the room.
    bool LacksAchievement(const GameContentRoom& room) const;
    void TryDefineLastRoom();
    bool TryDefineLastRoom(int continentId, int roomId);
    void OnJoinRoomCompleted(RoomData& room);
    void LeaveRoomForLobby(std::function<void()> onLeft);
    void GoToLobbyState(const ResultCallback& onComplete = {});
    void ShowLoadingScreen();
    void HideLoadingScreen();

    std::shared_ptr<const LobbyRoomConfiguration> _configuration;
    std::shared_ptr<ContinentBackgroundController> _continentBackgroundController;
    const GameContentContinent* _continent = nullptr;
    int _roomId = NoRoom;
    std::string _instanceId;
    std::map<int, std::shared_ptr<const LobbyRoomIdConfig>> _roomConfigs;
    std::shared_ptr<LoadingScreenController> _loadingScreenController;
};

}  // namespace Engine
