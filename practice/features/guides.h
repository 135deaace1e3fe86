// What a newcomer is told, and from which level on.
#pragma once

namespace pellavo {
class PlayerStateChange;
}

namespace practice {

class Player;

// Begins with an account's first visit. Whoever has no tutorial is told nothing.
void BeginGuides(Player& player);
// After each round: adds one subject that is due at this level, and tells all that he has not seen yet. A round that
// has led him there has enough to tell in the room. False when there is nothing new.
bool AddGuides(Player& player, int level, bool isLevelNew, pellavo::PlayerStateChange& push);

// Whoever is told nothing knows it all.
bool HasRead(Player& player, const char* guide);

}  // namespace practice
