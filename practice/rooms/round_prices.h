// What players have given for their rounds: for cards and extras, and the power-ups that they use. Whoever does not
// play a round to its summary has it back, unless he has left it while balls were called.
#pragma once

namespace pellavo {
class Items;
}

namespace practice {

class Player;

void NotePrice(Player& player, int game, const pellavo::Items& price);
// It has been played or given up, and nothing of its price comes back.
void ForgetPrices(Player& player, int game);
// For a new start of the client, which asks what he owns.
void ReturnPrices(Player& player);
// Whoever plays on has them back in a letter: his game hears of them in no other way before it starts again.
void MailPrices(Player& player);

}  // namespace practice
