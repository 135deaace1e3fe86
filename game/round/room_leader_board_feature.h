// The players in the room, and the winners of its current round.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/socket_service.h"
#include "framework/engine.h"
#include "protocol/cmdDataNewPlayerJoin.pb.h"
#include "stage/core/ordered_map.h"

namespace pellavo {
class InstanceBingoChange;
class InstanceStateChange;
class JoinRoomResponse;
class PlayerLeft;
}  // namespace pellavo

namespace Engine {

// The prizes that a player got for a bingo.
struct PlayerPayout {
    std::int64_t Coins = 0;
    std::int64_t Credits = 0;
};

struct RankedPlayerInfo {
    pellavo::NewPlayerJoin Player;
    // The places that the player has won in this round, in the order in which they won them.
    std::vector<int> Ranks;
    int ShadowTier = 0;
    // Whether the player has left the room. They keep their places until the next round.
    bool HasLeftRound = false;
};

// Players by user id: this round's winners in RankedPlayers, all others in NoRankPlayers.
struct LeaderBoardData {
    stage::OrderedMap<int, RankedPlayerInfo> RankedPlayers;
    stage::OrderedMap<int, pellavo::NewPlayerJoin> NoRankPlayers;
    // The player who holds each place. The first place is 1.
    std::map<int, pellavo::NewPlayerJoin> BingoPlaces;
    // The prizes for each place.
    std::map<int, PlayerPayout> Payouts;
};

class RoomLeaderBoardFeature final : public BaseFeature {
public:
    // Raised when the players or their places have changed.
    stage::Event<> OnDataChanged;

    // The players and winners in the current room. nullopt before the first room. The data stays after the player has
    // left the room.
    const std::optional<LeaderBoardData>& Data() const { return _data; }
    // Null while this place is free.
    const pellavo::NewPlayerJoin* HolderOf(int place) const;
    // Whether to show that this player is a bot. Only staff accounts see it.
    bool ShouldShowUserAsBot(int userId) const;

    // Adds the Messenger to the players of the next room that the player joins. The server doesn't know that the
    // Messenger is there.
    void CreateQuibbRecord(pellavo::NewPlayerJoin quibb) { _quibb = std::move(quibb); }
    // Reads the players from the server's answer, then applies the messages that arrived while the player was joining.
    void OnJoinedRoom(const pellavo::JoinRoomResponse& room);

private:
    void Initialize() override;
    template <class T>
    void Listen(void (RoomLeaderBoardFeature::*apply)(const T& push));
    void OnInstanceBingoChange(const pellavo::InstanceBingoChange& bingo);
    void OnPlayerLeft(const pellavo::PlayerLeft& player);
    void OnNewPlayerJoin(const pellavo::NewPlayerJoin& player);
    void OnInstanceStateChange(const pellavo::InstanceStateChange& change);
    // Adds `place` to the places that this player has won. Returns null if the player isn't in the room.
    RankedPlayerInfo* Rank(int userId, int place);
    void SortUsersByPlaceId();

    std::optional<LeaderBoardData> _data;
    bool _isInRoom = false;
    std::optional<pellavo::NewPlayerJoin> _quibb;
    // Messages that arrived while the player was joining the room.
    std::vector<std::function<void()>> _earlyPushes;
};

}  // namespace Engine
