#pragma once

namespace pellavo {
class PassportFetchResponse;
}

namespace practice {

class Player;

// What somebody shows of himself to this asker: a player, a regular of the hall, or the Messenger. Refuses when there
// is nobody of that number.
void TellPassport(Player& asker, int userId, pellavo::PassportFetchResponse& answer);

}  // namespace practice
