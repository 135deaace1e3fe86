// What the sources of the rooms' games share. Others find what they need in minigames.h.
#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "content/gcMain.pb.h"
#include "protocol/cmdDataSquareMinigameRewardClaim.pb.h"

namespace practice {

class Player;

// Nothing for rooms without a game.
const pellavo::SquareMinigame* MinigameOf(int roomId);
bool StartsGame(const pellavo::SquareMinigame_Reward& reward);
// What its tokens are for: the game itself, or where there is none, the first of its rewards.
const pellavo::SquareMinigame_Reward* GoalOf(const pellavo::SquareMinigame& minigame);
std::string TokensOf(const pellavo::SquareMinigame_Reward& reward);

// One cell: "coins" 100, or what ends the board.
using Cell = std::pair<std::string, int>;
std::vector<Cell> CellsOf(const std::string& package);
void ShuffleCells(Player& player, std::vector<Cell>& cells);
pellavo::Items PrizeInCell(Player& player, const Cell& cell);
std::uint32_t RandomBelow(Player& player, std::size_t count);

// Each begins one kind of game. Boards are played to their end at once, the others wait for their player.
void PlayBoards(Player& player, const pellavo::SquareMinigame& minigame, const pellavo::SquareMinigame_Reward& reward,
    pellavo::SquareMinigameRewardClaimResponse& answer);
void OpenDrawers(Player& player, const pellavo::SquareMinigame_Reward& reward, const pellavo::Items& price,
    pellavo::SquareMinigameRewardClaimResponse& answer);
void OpenClimb(Player& player, const pellavo::SquareMinigame_Reward& reward, const pellavo::Items& price,
    pellavo::SquareMinigameRewardClaimResponse& answer);

}  // namespace practice
