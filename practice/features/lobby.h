#pragma once

namespace practice {

class Player;

// The lobby opens there next time.
void RememberVisit(Player& player, int roomId);

}  // namespace practice
