// The season pass. Its points and passes come with bundles like anything else: "highwayPassPoints" 20.
#pragma once

#include <string>

namespace practice {

class Player;
class Server;

// He is far enough for the season that runs. Nobody else sees or gains its points.
bool HasSeason(Player& player);

// The season that runs.
std::string SeasonId(const Server& server);

}  // namespace practice
