// What the room's leaderboard lists, from top to bottom.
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
    // Nobody has won an empty prize.
    std::shared_ptr<const pellavo::NewPlayerJoin> Player;
    bool IsPlayerHimself = false;
    bool IsBot = false;
};

struct LeaderBoardRules {
    // Places that are listed even when nobody holds them.
    int Prizes = 3;
    int PlayerId = -1;
    int MascotId = -1;
    std::function<bool(int userId)> IsBuddy;
    // Of an empty place.
    std::function<std::int64_t(int rank)> Coins, Credits;
};

// Winners by place, prizes that can still be won, and everybody else: the player himself, the mascot, friends, others.
// Of ten thousand only those are put in order that somebody looks at. Good until the data change.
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

// "Anna B.", short enough for a row, and ready for a label.
std::string LeaderBoardName(const pellavo::NewPlayerJoin& player);

}  // namespace Engine
