#pragma once

namespace pellavo {
class PassportFetchResponse;
}

namespace practice {

class Player;

// Fills in what a player, a bot or the Messenger shows to `asker`. Refuses the command if nobody has this id.
void DescribePassport(Player& asker, int userId, pellavo::PassportFetchResponse& answer);

}  // namespace practice
