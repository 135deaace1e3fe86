// What other features need to know about the treasure island.
#pragma once

namespace pellavo {
class GameSummaryResponse;
}

namespace practice {

class Player;

// Whether the player's treasure island is still open. Doesn't check the player's level: the client does that.
bool IsIslandThere(Player& player);

// Merges the islands of two accounts. Call this before the wallets are merged, which hold the keys.
void TakeOverIsland(Player& from, Player& to);

// Adds to the summary how many keys were won in a round, and how close the player is to the next one. Call this after
// they were granted.
void DescribeFoundKeys(Player& player, pellavo::GameSummaryResponse& summary);

}  // namespace practice
