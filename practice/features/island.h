// The treasure island, for the rounds that have its keys.
#pragma once

namespace pellavo {
class GameSummaryResponse;
}

namespace practice {

class Player;

// The cards that he buys now have parts of its keys.
bool HasKeysOnCards(Player& player);

// What has become of those that a round has brought, once they are his.
void TellFoundKeys(Player& player, pellavo::GameSummaryResponse& summary);

}  // namespace practice
