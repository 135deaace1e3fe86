// What players have paid for their rounds: for cards and extras, and the power-ups that they have used. Players who
// don't play a round to its summary get everything back, unless they have left while balls were called.
#pragma once

namespace pellavo {
class Items;
}

namespace practice {

class Player;

void NotePrice(Player& player, int game, const pellavo::Items& price);
// Call this when a game was played or given up: nothing of its price is returned.
void ForgetPrices(Player& player, int game);
// Returns the prices. Call this when the client starts, before it is told what the player owns.
void ReturnPrices(Player& player);
// Returns the prices in a letter. Call this if the client is already running: it wouldn't learn of them in any other
// way.
void MailPrices(Player& player);

}  // namespace practice
