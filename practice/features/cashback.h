// The change jar, which gives a part of what was paid back.
#pragma once

namespace practice {

class Player;

// One jar with the change of both.
void TakeOverJar(Player& from, Player& to);

}  // namespace practice
