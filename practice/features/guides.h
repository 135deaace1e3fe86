// What a newcomer is told, and from which level on.
#pragma once

namespace pellavo {
class PlayerStateChange;
}

namespace practice {

class Player;

// Begins with an account's first visit. Whoever has no tutorial is told nothing.
void BeginGuides(Player& player);
// After each round: adds what is due at this level, and tells all that he has not seen yet. Whoever passes several
// levels at once hears of the later ones when he has read of the others. False when there is nothing new.
bool AddGuides(Player& player, int level, pellavo::PlayerStateChange& push);

}  // namespace practice
