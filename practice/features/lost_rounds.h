#pragma once

namespace pellavo {
class GameSummaryResponse;
}

namespace practice {

class Player;

// For whoever was not there when his round was summed up: he finds it in his mail, with all that it brought. Nothing of
// it has been granted, and the experience comes on top of what he has learnt by then.
void MailSummary(Player& player, int roomId, const pellavo::GameSummaryResponse& summary);

}  // namespace practice
