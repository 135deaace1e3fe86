// The room that the player has joined, and his stake in its round.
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

class CardMinigameGameAssets;
class CardMinigameGameConfigModel;
struct GameContentRoom;
class LobbyRoomIdConfig;
class RoomIdConfigNew;

// Of the instance, as the server says.
enum class ServerRoomState { Idle = 1, InterMission, Game, GameEnd };
BOOST_DESCRIBE_ENUM(ServerRoomState, Idle, InterMission, Game, GameEnd)

// Of the player in it: buys cards, waits for the round, plays.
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

    // All that is known when a join has succeeded. The catalogue's row may be missing.
    struct Joined {
        int RoomId = 0;
        const pellavo::JoinRoomResponse& Answer;
        std::shared_ptr<const pellavo::RoomInfoResponse_RoomData> Info;
        std::shared_ptr<const RoomIdConfigNew> Config;
        std::shared_ptr<const Engine::LobbyRoomIdConfig> LobbyConfig;
        const GameContentRoom* ContentRoom = nullptr;
        const pellavo::Room* CatalogueRoom = nullptr;
        bool IsSaga = false;
        int ShadowTier = 1;
    };
    explicit RoomData(const Joined& joined);

    const int RoomId;
    const bool IsSaga;
    const std::shared_ptr<const RoomIdConfigNew> RoomIdConfig;
    // May be missing.
    const std::shared_ptr<const Engine::LobbyRoomIdConfig> LobbyRoomIdConfig;
    const GameContentRoom* const GcContinentRoom;
    const pellavo::Room* const GcRoom;
    const std::string InstanceId;
    // From the start of a round to its first ball.
    const std::int64_t InitialDelayInMs;

    Engine::ServerRoomState ServerRoomState;
    int PlayersCount;
    int BingoesLeft;
    // The round that the server runs or last ran. 0 until the first one is heard of.
    int CurrentGameId = 0;
    std::vector<std::string> InGameUserIds;
    // Seconds left until the next round; NoIntermissionTime when nothing is counted.
    int IntermissionTimer;
    int TotalInterMissionTime;
    // When the current round began, in seconds of the clock's real time.
    double StartedAt = 0;

    // What the player pays and wins here. Never missing.
    std::shared_ptr<const pellavo::RoomInfoResponse_RoomData> ServerRoomData;
    int ShadowTier;

    // Of the player's last purchase. No cards before the first one.
    int SelectedCardsNumber = 0;
    int BoughtGameId = 0;
    // His cards play in the round that runs already.
    bool CanCatchBall = false;
    int DaubRewardXp = 0;
    int AutoDaubPrice = 0;
    // House bonuses collected in this round.
    int TakenHouses = 0;

    // Cards here have parts of the treasure island's keys.
    bool TreasureIslandEnabled;
    std::shared_ptr<const Engine::CardMinigameGameAssets> CardMinigameGameAssets;
    std::shared_ptr<const CardMinigameGameConfigModel> CardMinigameConfig;

    void Visit(const pellavo::PurchaseCardsResponse& purchase, int cardsNumber);
    void Visit(const pellavo::InstanceStateChange& change);
    void Visit(const pellavo::InstanceBingoChange& change);
    void Visit(const pellavo::InstanceInfoChange& change);

    // What a bingo of this place pays. Until cards are bought: with as many as can be.
    int BingoRewardCoins(int rank) const;
    int BingoRewardBingoCredits(int rank) const;
};

}  // namespace Engine
