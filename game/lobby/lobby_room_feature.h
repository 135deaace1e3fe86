// Which rooms and continents the player may see and enter, and where in the world the lobby stands.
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

class LobbyRoomFeature final : public BaseFeature {
public:
    static constexpr int NoRoom = -1;

    // A continent was set, perhaps the one that is shown already.
    stage::Event<> OnContinentUpdated;

    // What the lobby shows of each room. A room without such a file has no card.
    void LoadConfigs(ResultCallback onComplete, bool onlyTutorialRoom);
    // Those that a new player needs first. The others follow.
    void LoadRoomConfigs(ResultCallback onComplete);
    const std::map<int, std::shared_ptr<const LobbyRoomIdConfig>>& RoomConfigs() const { return _roomConfigs; }

    // Takes the player back to where he was. Fails only when there is no place at all.
    void Init(ResultCallback onComplete);

    // The continent that the lobby shows. Not before Init.
    const GameContentContinent& Continent() const { return *_continent; }
    // The room in front, or NoRoom for whichever is there.
    int RoomId() const { return _roomId; }
    // Where a joined room is played.
    const std::string& InstanceId() const { return _instanceId; }
    void SetInstanceId(std::string instanceId) { _instanceId = std::move(instanceId); }
    const LobbyRoomConfiguration& Configuration() const;

    // Those that have a card, in the catalogue's order.
    std::vector<const GameContentRoom*> FilterRooms(const GameContentContinent& continent) const;
    // May exist in the lobby; has a card; can be entered. The hall's own people see more.
    bool IsRoomAvailable(const GameContentRoom& room) const;
    bool IsRoomShowable(const GameContentRoom& room) const;
    bool IsRoomPlayable(const GameContentRoom& room, bool includeSystemUserCheck) const;
    // Open here, and not yet everywhere.
    bool IsRoomPlayableOnlyOnWebappOrAllExceptFacebook(const GameContentRoom& room) const;
    bool IsEarlyAccessAvailable() const;
    bool IsVersionValid(const GameContentRoom& room) const;
    // False when this program must be updated first.
    bool IsMinClientVersionValid(int roomId) const;
    // When it closes, in milliseconds since 1970. 0 for one that can't be entered, or closes so late that it worries
    // nobody yet.
    std::int64_t ClosesSoonAt(const GameContentRoom& room) const;
    // By level or achievement.
    bool IsRoomLocked(int roomId) const;
    // None of its rooms is open to this player yet.
    bool IsContinentLocked(int continentId) const;
    // The continent that opens at exactly this level, or nothing.
    const GameContentContinent* TryGetContinentUnlockAtLevel(int level) const;

    void SetContinent(int continentId, int roomId, const ResultCallback& onComplete = {});
    // The same with a change of scenery, for buttons.
    void SetContinentActionButton(int continentId, const ResultCallback& onComplete = {});
    // The picture behind everything. Below 1: the present continent's. A room may have a picture of its own.
    void SetContinentBackground(int continentId, ResultCallback onComplete = {});
    void SetContinentBackground(int continentId, bool enableTransition, int roomId, ResultCallback onComplete);

    // From anywhere. In the lobby itself the first has nothing to do.
    void GoToLobby(ResultCallback onComplete = {});
    void GoToLobbyContinent(int continentId, ResultCallback onComplete = {});

private:
    void Initialize() override;
    void OnDispose() override;

    const GameContentContinent* FindContinent(int continentId) const;
    void TryDefineLastRoom();
    bool TryDefineLastRoom(int continentId, int roomId);
    void OnJoinRoomCompleted(const RoomData& room);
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
