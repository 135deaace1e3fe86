#pragma once

namespace pellavo {
class GameSummaryResponse;
}

namespace practice {

class Player;

// Sends the summary of a round by letter, for a player who was away at its end. Its prizes and XP are granted when the
// player opens the letter.
void MailSummary(Player& player, int roomId, const pellavo::GameSummaryResponse& summary);

}  // namespace practice
