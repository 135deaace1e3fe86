// The season pass. Its points and passes are granted like any other item, for example {"highwayPassPoints", 20}.
#pragma once

#include <string>

namespace practice {

class Player;
class Server;

// Whether the player's level is high enough for the season pass. Other players neither see nor gain its points.
bool HasSeason(Player& player);

// The id of the current season.
std::string SeasonId(const Server& server);

}  // namespace practice
