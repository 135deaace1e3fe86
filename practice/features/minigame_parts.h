// Shared by the minigames' source files. Other features should use minigames.h.
#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "content/gcMain.pb.h"
#include "protocol/cmdDataSquareMinigameRewardClaim.pb.h"

namespace practice {

class Player;

// The minigame of this room. Null if there is none.
const pellavo::SquareMinigame* MinigameOf(int roomId);
bool StartsGame(const pellavo::SquareMinigame_Reward& reward);
// The reward for which tokens are collected: the start of the minigame or, if there is none, the first reward.
const pellavo::SquareMinigame_Reward* GoalOf(const pellavo::SquareMinigame& minigame);
std::string TokensOf(const pellavo::SquareMinigame_Reward& reward);

// A cell of a board: an item with its amount, such as "coins" 100, or one of the minigame's own tokens. Some tokens end
// the board.
using Cell = std::pair<std::string, int>;
std::vector<Cell> CellsOf(const std::string& package);
void ShuffleCells(Player& player, std::vector<Cell>& cells);
pellavo::Items PrizeInCell(Player& player, const Cell& cell);
std::uint32_t RandomBelow(Player& player, std::size_t count);

// Each of these functions starts one kind of minigame. Games with boards are played to their end immediately. All other
// games stay open until the player ends them.
void PlayBoards(Player& player, const pellavo::SquareMinigame& minigame, const pellavo::SquareMinigame_Reward& reward,
    pellavo::SquareMinigameRewardClaimResponse& answer);
void OpenDrawers(Player& player, const pellavo::SquareMinigame_Reward& reward, const pellavo::Items& price,
    pellavo::SquareMinigameRewardClaimResponse& answer);
void OpenClimb(Player& player, const pellavo::SquareMinigame_Reward& reward, const pellavo::Items& price,
    pellavo::SquareMinigameRewardClaimResponse& answer);

}  // namespace practice
