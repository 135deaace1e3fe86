#pragma once

namespace pellavo {
class GameSummaryResponse;
}

namespace practice {

class Player;

// Sends the summary of a round to the inbox of a player who was away when the round ended. The prizes and XP are
// granted when the player opens the letter.
void MailSummary(Player& player, int roomId, const pellavo::GameSummaryResponse& summary);

}  // namespace practice
