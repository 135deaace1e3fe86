// Who plays in the room, and who has won in its present round.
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

// What somebody got for a bingo.
struct PlayerPayout {
    std::int64_t Coins = 0;
    std::int64_t Credits = 0;
};

struct RankedPlayerInfo {
    pellavo::NewPlayerJoin Player;
    // In the order in which he won them.
    std::vector<int> Ranks;
    int ShadowTier = 0;
    // He is gone, and his places stay his until the next round.
    bool HasLeftRound = false;
};

// Players by their ids. Nobody stands in both tables.
struct LeaderBoardData {
    stage::OrderedMap<int, RankedPlayerInfo> RankedPlayers;
    stage::OrderedMap<int, pellavo::NewPlayerJoin> NoRankPlayers;
    // Who holds which place, from 1.
    std::map<int, pellavo::NewPlayerJoin> BingoPlaces;
    // What each of them has brought.
    std::map<int, PlayerPayout> Payouts;
};

class RoomLeaderBoardFeature final : public BaseFeature {
public:
    // The places have been counted anew.
    stage::Event<> OnDataChanged;

    // Nothing before the first room. It stays after the room was left.
    const std::optional<LeaderBoardData>& Data() const { return _data; }
    // Nothing while nobody has this place.
    const pellavo::NewPlayerJoin* HolderOf(int place) const;
    // The hall's own people see which players are none.
    bool ShouldShowUserAsBot(int userId) const;

    // In the next room that is joined, the mascot plays along.
    void CreateQuibbRecord() { _isQuibbTutorial = true; }
    // Before the pushes that came while he joined.
    void OnJoinedRoom(const pellavo::JoinRoomResponse& room);

private:
    void Initialize() override;
    template <class T>
    void Listen(void (RoomLeaderBoardFeature::*apply)(const T& push));
    void OnInstanceBingoChange(const pellavo::InstanceBingoChange& bingo);
    void OnPlayerLeft(const pellavo::PlayerLeft& player);
    void OnNewPlayerJoin(const pellavo::NewPlayerJoin& player);
    void OnInstanceStateChange(const pellavo::InstanceStateChange& change);
    // Adds a place. Nothing for somebody who is not in the room.
    RankedPlayerInfo* Rank(int userId, int place);
    void SortUsersByPlaceId();

    std::optional<LeaderBoardData> _data;
    bool _isInRoom = false;
    bool _isQuibbTutorial = false;
    // What was told of the room while he was on his way into it.
    std::vector<std::function<void()>> _earlyPushes;
};

}  // namespace Engine
