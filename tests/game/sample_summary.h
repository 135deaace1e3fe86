// Summaries of rounds, as a server might send them.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "protocol/cmdDataGameSummary.pb.h"

namespace Engine {

// A round with one bingo, of a player at this level.
pellavo::GameSummaryResponse UsualSummary(int level = 1);
// A round in which the player wins everything that can be won.
pellavo::GameSummaryResponse FullSummary();
// Usual summaries, each with one more kind of reward, and the name of that kind.
std::vector<std::pair<std::string, pellavo::GameSummaryResponse>> SummariesByReward();

}  // namespace Engine
