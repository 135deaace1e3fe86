// What a newcomer is told, and from which level on.
#pragma once

namespace pellavo {
class PlayerStateChange;
}

namespace practice {

class Player;

// Begins with an account's first visit. Whoever has no tutorial is told nothing.
void BeginGuides(Player& player);
// After each round, what he may meet in the room, and on screens that he opens himself; one lesson at most. A new level
// has enough to tell. False when there is nothing new.
bool AddGuides(Player& player, int level, bool isLevelNew, pellavo::PlayerStateChange& push);
// On each visit to the lobby one lesson, of those that are due. False when there is nothing new.
bool BeginLesson(Player& player);
// All that he has not seen yet.
void TellGuides(Player& player);

// Whoever is told nothing knows it all.
bool HasRead(Player& player, const char* guide);

}  // namespace practice
