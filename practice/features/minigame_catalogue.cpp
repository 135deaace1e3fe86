// Finds the rooms' minigames in the catalogue.
#include <algorithm>

#include "practice/catalogue.h"
#include "practice/features/minigame_parts.h"
#include "practice/features/minigames.h"
#include "practice/player.h"
#include "practice/wallet.h"

namespace practice {

namespace {

using pellavo::SquareMinigame;
using Reward = pellavo::SquareMinigame_Reward;

}  // namespace

// Goes through the whole catalogue without stopping at a match, so if two minigames list the same
// room, the later one wins. The result points into the catalogue and isn't a copy.
const SquareMinigame* MinigameOf(int roomId) {
    const SquareMinigame* found = nullptr;
    for (const auto& minigame : Catalogue().squareminigames())
        if (std::find(minigame.roomids().begin(), minigame.roomids().end(), roomId) != minigame.roomids().end())
            found = &minigame;
    return found;
}

// StartGame chooses the kind of game from the same types and sends whatever it doesn't name to
// OpenDrawers. A type added here therefore needs its own branch there, unless it is a game with
// drawers.
bool StartsGame(const Reward& reward) {
    return reward.type() == "rpgSequence" || reward.type() == "abstractMinigame" || reward.type() == "riskMinigame";
}

// The first reward that starts a game wins, wherever it stands: with the types "progress" and
// "riskMinigame" in this order, the result is the second. Null only if there are no rewards at
// all. The pointer is valid only as long as the minigame is.
const Reward* GoalOf(const SquareMinigame& minigame) {
    const auto& rewards = minigame.rewards();
    const auto start = std::find_if(rewards.begin(), rewards.end(), StartsGame);
    return start != rewards.end() ? &*start : rewards.empty() ? nullptr : &rewards[0];
}

std::string TokensOf(const Reward& reward) { return "minigameTokens/" + reward.price().token(); }

bool CanPlayMinigame(Player& player, int roomId) {
    const SquareMinigame* const minigame = MinigameOf(roomId);
    const Reward* const goal = minigame ? GoalOf(*minigame) : nullptr;
    // The goal is tested first because a room may have no minigame. A goal that costs nothing
    // doesn't count as playable, although any player would hold enough for it.
    return goal && goal->price().amount() > 0 && Held(player, TokensOf(*goal)) >= goal->price().amount();
}

}  // namespace practice
