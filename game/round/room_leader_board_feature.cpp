/*
 * Keeps the standings of the player's room, from the server's answer to the join and from later
 * pushes. Pushes that arrive outside a room wait in _earlyPushes until OnJoinedRoom has built
 * fresh data. A bingo moves its player from NoRankPlayers to RankedPlayers, and the next round
 * moves them back. After such changes, SortUsersByPlaceId derives BingoPlaces again and raises
 * OnDataChanged.
 */
#include "game/round/room_leader_board_feature.h"

#include "game/round/room_data.h"
#include "game/session/login_feature.h"
#include "protocol/cmdDataInstanceBingoChange.pb.h"
#include "protocol/cmdDataInstanceStateChange.pb.h"
#include "protocol/cmdDataJoinRoom.pb.h"
#include "protocol/cmdDataLeaveRoom.pb.h"
#include "protocol/cmdDataPlayerLeft.pb.h"
#include "stage/system/numbers.h"

namespace Engine {

namespace {

// Ids up to this one belong to bots, and higher ones to people.
constexpr int HighestBotId = 999'999;

template <class Payout>
PlayerPayout ReadPayout(const Payout& payout) {
    // The values are matched by position, so their order must follow the fields of PlayerPayout.
    return {payout.coins(), payout.bingocredits()};
}

}  // namespace

void RoomLeaderBoardFeature::Initialize() {
    Listen(&RoomLeaderBoardFeature::OnNewPlayerJoin);
    Listen(&RoomLeaderBoardFeature::OnPlayerLeft);
    Listen(&RoomLeaderBoardFeature::OnInstanceBingoChange);
    Listen(&RoomLeaderBoardFeature::OnInstanceStateChange);
    // Use the server's message, not RoomFeature::OnRoomLeft: that event isn't raised when the player only moves to
    // another instance of the same room.
    Keep(GetSocketService()->Register<pellavo::LeaveRoomResponse>([this](const auto&) {
        _isInRoom = false;
        // Otherwise, messages queued before leaving would be replayed into the next room.
        _earlyPushes.clear();
    }));
}

// The handlers use _data without checking it. That works because they run only once OnJoinedRoom
// has filled it, either directly or from the queue.
template <class T>
void RoomLeaderBoardFeature::Listen(void (RoomLeaderBoardFeature::*apply)(const T& push)) {
    Keep(GetSocketService()->Register<T>([this, apply](const auto& push) {
        if (push.Failed()) return;
        if (_isInRoom) return (this->*apply)(push.Data());
        _earlyPushes.push_back([this, apply, data = push.SharedData()] { (this->*apply)(*data); });
    }));
}

void RoomLeaderBoardFeature::OnJoinedRoom(const pellavo::JoinRoomResponse& room) {
    _data.emplace();
    _isInRoom = true;
    const auto& board = room.leaderboard_info();
    for (const auto& [key, player] : board.users())
        if (const auto userId = stage::ReadNumber(key)) _data->NoRankPlayers[*userId] = player;
    // Places are counted here, in the order of the list. If users 5, 8 and 5 have bingos and 8 is
    // gone, user 5 gets places 1 and 2.
    int place = 1;
    for (const auto& bingo : board.bingos()) {
        RankedPlayerInfo* const winner = Rank(bingo.user_id(), place);
        // Skip winners who left the room before this player joined it. Later winners then move up a place.
        if (!winner) continue;
        winner->ShadowTier = bingo.shadowtier();
        _data->Payouts[place++] = ReadPayout(bingo.payout());
    }
    if (const auto quibb = std::exchange(_quibb, std::nullopt))
        _data->NoRankPlayers.Add(quibb->setting().user_id(), *quibb);
    SortUsersByPlaceId();
    // The queue is moved out first, so each message is applied once, on top of the complete player
    // list.
    for (const auto& push : std::exchange(_earlyPushes, {})) push();
}

RankedPlayerInfo* RoomLeaderBoardFeature::Rank(int userId, int place) {
    RankedPlayerInfo* winner = _data->RankedPlayers.Find(userId);
    if (!winner) {
        const pellavo::NewPlayerJoin* const player = _data->NoRankPlayers.Find(userId);
        if (!player) return nullptr;
        // Copy the player before the Remove below, which deletes the entry that `player` points
        // to.
        winner = &(_data->RankedPlayers[userId] = RankedPlayerInfo{.Player = *player});
    }
    _data->NoRankPlayers.Remove(userId);
    winner->Ranks.push_back(place);
    return winner;
}

// Rebuilds BingoPlaces from the Ranks of all winners: a winner with Ranks {1, 3} appears under
// both. If two winners claim one place, emplace keeps the first.
void RoomLeaderBoardFeature::SortUsersByPlaceId() {
    _data->BingoPlaces.clear();
    for (const auto& [userId, winner] : _data->RankedPlayers)
        for (const int place : winner.Ranks) _data->BingoPlaces.emplace(place, winner.Player);
    OnDataChanged.Raise();
}

void RoomLeaderBoardFeature::OnInstanceBingoChange(const pellavo::InstanceBingoChange& bingo) {
    RankedPlayerInfo* const winner = Rank(bingo.user_id(), bingo.rank());
    if (!winner) return;
    winner->ShadowTier = bingo.shadowtier();
    _data->Payouts[bingo.rank()] = ReadPayout(bingo.payout());
    SortUsersByPlaceId();
}

void RoomLeaderBoardFeature::OnPlayerLeft(const pellavo::PlayerLeft& player) {
    if (RankedPlayerInfo* const winner = _data->RankedPlayers.Find(player.user_id())) winner->HasLeftRound = true;
    _data->NoRankPlayers.Remove(player.user_id());
    SortUsersByPlaceId();
}

void RoomLeaderBoardFeature::OnNewPlayerJoin(const pellavo::NewPlayerJoin& player) {
    const int userId = player.setting().user_id();
    // A returning winner is still in RankedPlayers. Clearing the flag lets them stay on the board
    // when the next round starts.
    if (RankedPlayerInfo* const winner = _data->RankedPlayers.Find(userId)) winner->HasLeftRound = false;
    else if (_data->NoRankPlayers.Add(userId, player)) SortUsersByPlaceId();
}

void RoomLeaderBoardFeature::OnInstanceStateChange(const pellavo::InstanceStateChange& change) {
    if (change.state() != static_cast<int>(ServerRoomState::Game)) return;
    _data->Payouts.clear();
    // Winners who left are dropped here. With RankedPlayers empty, the sort below also clears
    // BingoPlaces.
    for (const auto& [userId, winner] : std::exchange(_data->RankedPlayers, {}))
        if (!winner.HasLeftRound) _data->NoRankPlayers.Add(userId, winner.Player);
    SortUsersByPlaceId();
}

// The pointer leads into BingoPlaces, so it's valid only until the next SortUsersByPlaceId or
// join.
const pellavo::NewPlayerJoin* RoomLeaderBoardFeature::HolderOf(int place) const {
    if (!_data) return nullptr;
    const auto found = _data->BingoPlaces.find(place);
    return found == _data->BingoPlaces.end() ? nullptr : &found->second;
}

bool RoomLeaderBoardFeature::ShouldShowUserAsBot(int userId) const {
    return userId >= 1 && userId <= HighestBotId && GetFeature<LoginFeature>()->IsSystemUser();
}

}  // namespace Engine
