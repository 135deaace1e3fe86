// Guides: explanations on the screen for new players, and the levels from which they appear. Most appear on the screen
// that they explain, when the player has opened it. Lessons appear by themselves, one at a time.
#pragma once

namespace pellavo {
class PlayerStateChange;
}

namespace practice {

class Player;

// Adds the first guides to a new account. Call this only for players with a tutorial.
void BeginGuides(Player& player);
// Adds the guides that are due after a round: those for screens that the player may open, and at most one new lesson
// for the room. Adds no new lesson if the player has just reached a new level. Returns false if there is no new guide.
bool AddGuides(Player& player, int level, bool isLevelNew, pellavo::PlayerStateChange& push);
// Call this on each visit to the lobby. Adds one lesson that is due. Returns false if there is nothing new.
bool BeginLesson(Player& player);
// Sends the client all unread guides.
void SendGuides(Player& player);

// Whether the player has read this guide. Always true for players without a tutorial.
bool HasRead(Player& player, const char* guide);

}  // namespace practice
