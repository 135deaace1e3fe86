// What players have paid for their rounds: the price of cards and extras, and the power-ups that they have used.
// Players who never get a round's summary get everything back, unless they chose to leave after the first ball.
#pragma once

namespace pellavo {
class Items;
}

namespace practice {

class Player;

void NotePrice(Player& player, int game, const pellavo::Items& price);
// Call this when a game was played or given up: the player then doesn't get its price back.
void ForgetPrices(Player& player, int game);
// Gives the player back what they paid for rounds that they didn't play. Call this when the client starts, before it is
// told what the player owns.
void ReturnPrices(Player& player);
// Sends the player a letter with what they paid for rounds that they didn't play. Call this if the client is already
// running: it wouldn't find out in any other way.
void MailPrices(Player& player);

}  // namespace practice
