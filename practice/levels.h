// Experience points (XP), and the levels and rewards that they lead to.
#pragma once

namespace pellavo {
class GameSummaryResponse;
class LevelTier_DisplayContext;
}  // namespace pellavo

namespace practice {

class Player;

int LevelOf(Player& player);
int LevelOf(int xp);
int TierOf(int level);
int LevelTierOf(Player& player);
const pellavo::LevelTier_DisplayContext& LevelBonuses(Player& player);

// Gives the player the XP of a round. Adds the rewards of milestones and new levels to `finalItems` in the summary, and
// the caller has to grant them. Tells the client if the player has reached a new level.
void GainXp(Player& player, int xp, pellavo::GameSummaryResponse& summary);

// Lifts the player to this level, or to the highest one if there are fewer. Never lowers a level.
void LiftToLevel(Player& player, int level);

}  // namespace practice
