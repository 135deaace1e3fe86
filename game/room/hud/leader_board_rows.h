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
    // Null for a prize that can still be won.
    std::shared_ptr<const pellavo::NewPlayerJoin> Player;
    bool IsLocalPlayer = false;
    bool IsBot = false;
};

struct LeaderBoardRules {
    // The number of places that are listed even while they are still free.
    int Prizes = 3;
    int PlayerId = -1;
    int MascotId = -1;
    std::function<bool(int userId)> IsBuddy;
    // The prizes for a place that is still free.
    std::function<std::int64_t(int rank)> Coins, Credits;
};

// Lists winners by place, then prizes that can still be won, then everybody else: the player, the Messenger, friends,
// others. There may be thousands of them, so they are sorted only as far as the list has been read, a hundred at a
// time. After a change of the data, create a new object.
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
