// What a newcomer is told, and from which level on.
#pragma once

namespace pellavo {
class PlayerStateChange;
}

namespace practice {

class Player;

// Begins with an account's first visit. Whoever has no tutorial is told nothing.
void BeginGuides(Player& player);
// Adds what is due at this level, and tells all that he has not seen yet.
void AddGuides(Player& player, int level, pellavo::PlayerStateChange& push);

}  // namespace practice
