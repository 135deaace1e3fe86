// The treasure island, for the rounds that have its keys.
#pragma once

namespace pellavo {
class GameSummaryResponse;
}

namespace practice {

class Player;

// It is there, though he may be below its level: his game shows nothing of it until then.
bool IsIslandThere(Player& player);

// Before the wallets become one, in which the keys are.
void TakeOverIsland(Player& from, Player& to);

// What has become of those that a round has brought, once they are his.
void TellFoundKeys(Player& player, pellavo::GameSummaryResponse& summary);

}  // namespace practice
