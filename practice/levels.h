// Experience, and what it leads to.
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
// The tier of levels that he is in.
int LevelTierOf(Player& player);
const pellavo::LevelTier_DisplayContext& LevelBonuses(Player& player);

// What a round taught the player. Adds the rewards of milestones and new levels to the summary's final items, for
// whoever grants those, and tells the player of a new tier.
void GainXp(Player& player, int xp, pellavo::GameSummaryResponse& summary);

// At least this level, whatever he has done so far; the highest one, if there are not so many.
void LiftToLevel(Player& player, int level);

}  // namespace practice
