// The rows of a room's leaderboard, from top to bottom.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "protocol/cmdDataNewPlayerJoin.pb.h"

namespace Engine {

struct LeaderBoardData;

struct LeaderBoardRow {
    enum class Type { RankedPlayer, EmptyPrize, NoRankPlayer };

    Type Type = Type::NoRankPlayer;
    int Rank = 0;
    std::int64_t Coins = 0, Credits = 0;
    // Null if `Type` is EmptyPrize, because no player has won this prize yet.
    std::shared_ptr<const pellavo::NewPlayerJoin> Player;
    bool IsLocalPlayer = false;
    bool IsBot = false;
};

struct LeaderBoardRules {
    // How many places have a row even before a player has won them.
    int Prizes = 3;
    int PlayerId = -1;
    int MascotId = -1;
    std::function<bool(int userId)> IsBuddy;
    // Return how many coins and credits a place wins.
    std::function<std::int64_t(int rank)> Coins, Credits;
};

// Puts the rows in order: the winners by place, the prizes that can still be won, then all other players, beginning
// with the local player, the Messenger and friends. There may be thousands of players, so RowAt sorts them a hundred at
// a time. If the data changes, create a new object.
class LeaderBoardOrder {
public:
    LeaderBoardOrder() = default;
    LeaderBoardOrder(const LeaderBoardData& data, LeaderBoardRules rules);

    int Count() const { return static_cast<int>(_places.size() + _others.size()); }
    LeaderBoardRow RowAt(int index);

private:
    void Add(LeaderBoardRow row);

    LeaderBoardRules _rules;
    std::vector<LeaderBoardRow> _places;
    std::vector<const pellavo::NewPlayerJoin*> _others;
    std::size_t _inOrder = 0;
};

// A name such as "Anna B.", short enough for a row and escaped for a label.
std::string LeaderBoardName(const pellavo::NewPlayerJoin& player);

}  // namespace Engine
