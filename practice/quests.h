// What is asked of a player today. quests.json has all quests; whoever builds a feature adds its own there.
#pragma once

namespace practice {

class Player;

// When two accounts become one: what he has done there waits here.
void TakeOverQuests(Player& from, Player& to);

}  // namespace practice
