// The room that the player has joined, with the player's stake and cards for its round.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "stage/core/enum.h"

namespace pellavo {
class InstanceBingoChange;
class InstanceInfoChange;
class InstanceStateChange;
class JoinRoomResponse;
class PurchaseCardsResponse;
class Room;
class RoomInfoResponse_RoomData;
}  // namespace pellavo

namespace Engine {

struct GameContentRoom;
class LobbyRoomIdConfig;
class RoomIdConfigNew;

// The state of the player's instance of the room. The server can run several instances of a room, each with its own
// players and rounds.
enum class ServerRoomState { Idle = 1, InterMission, Game, GameEnd };
BOOST_DESCRIBE_ENUM(ServerRoomState, Idle, InterMission, Game, GameEnd)

// The player's activity in the room: buying cards, waiting for the round, or playing.
enum class RoomSubState { PurchaseCards, PreGame, Game };
BOOST_DESCRIBE_ENUM(RoomSubState, PurchaseCards, PreGame, Game)

enum class GameSubState { Default, Round, RoundOver };
BOOST_DESCRIBE_ENUM(GameSubState, Default, Round, RoundOver)

enum class InstanceClosingState { Idle, InstanceAboutToClose, Closing };
BOOST_DESCRIBE_ENUM(InstanceClosingState, Idle, InstanceAboutToClose, Closing)

class RoomData final {
public:
    static constexpr int MaxCardsNumber = 6;
    static constexpr int NoIntermissionTime = -1;

    // Everything that is known after a successful join. ContentRoom and CatalogueRoom may be null.
    struct Joined {
        int RoomId = 0;
        const pellavo::JoinRoomResponse& Answer;
        std::shared_ptr<const pellavo::RoomInfoResponse_RoomData> Info;
        std::shared_ptr<const RoomIdConfigNew> Config;
        const GameContentRoom* ContentRoom = nullptr;
        const pellavo::Room* CatalogueRoom = nullptr;
        bool IsSaga = false;
        int ShadowTier = 1;
    };
    explicit RoomData(const Joined& joined);

    const int RoomId;
    const bool IsSaga;
    const std::shared_ptr<const RoomIdConfigNew> RoomIdConfig;
    // How the lobby shows the room. Set by LobbyRoomFeature; null if there are no such settings for this room.
    std::shared_ptr<const Engine::LobbyRoomIdConfig> LobbyRoomIdConfig;
    const GameContentRoom* const GcContinentRoom;
    const pellavo::Room* const GcRoom;
    const std::string InstanceId;
    // Milliseconds from the start of a round to its first ball.
    const std::int64_t InitialDelayInMs;

    Engine::ServerRoomState ServerRoomState;
    int PlayersCount;
    int BingoesLeft;
    // The round that the server is running, or ran last. 0 until it is known.
    int CurrentGameId = 0;
    std::vector<std::string> InGameUserIds;
    // Seconds until the next round; NoIntermissionTime while there is no countdown.
    int IntermissionTimer;
    int TotalInterMissionTime;
    // The time when the current round started, in seconds of Clock::RealTime().
    double StartedAt = 0;

    // Prices and rewards in this room, for this player. Never null.
    std::shared_ptr<const pellavo::RoomInfoResponse_RoomData> ServerRoomData;
    int ShadowTier;

    // The number of cards in the player's last purchase, and the round that they are for. Both are 0 before the first
    // purchase.
    int SelectedCardsNumber = 0;
    int BoughtGameId = 0;
    // Whether the player's cards are for the round that is already running.
    bool CanCatchBall = false;
    int DaubRewardXp = 0;
    int AutoDaubPrice = 0;
    // How many houses the player has collected in this round. A house is a bonus on a square.
    int TakenHouses = 0;

    // Whether cards in this room can hide parts of the treasure island's keys.
    bool TreasureIslandEnabled;

    void Visit(const pellavo::PurchaseCardsResponse& purchase, int cardsNumber);
    void Visit(const pellavo::InstanceStateChange& change);
    void Visit(const pellavo::InstanceBingoChange& change);
    void Visit(const pellavo::InstanceInfoChange& change);

    // The reward for the bingo in place `rank`. It depends on how many cards the player has bought. Before the first
    // purchase, returns the reward for the largest number of cards.
    int BingoRewardCoins(int rank) const;
    int BingoRewardBingoCredits(int rank) const;
};

}  // namespace Engine
