// Summaries of rounds, as a server might send them.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "protocol/cmdDataGameSummary.pb.h"

namespace Engine {

// Returns the summary of a round with one bingo, for a player at this level.
pellavo::GameSummaryResponse UsualSummary(int level = 1);
// Returns the summary of a round with two bingos and most kinds of rewards. Has no tokens and no tournament points.
pellavo::GameSummaryResponse FullSummary();
// Returns a summary for each kind of reward, and the name of that kind. There are two more: one without rewards, and
// one with all of them.
std::vector<std::pair<std::string, pellavo::GameSummaryResponse>> SummariesByReward();

}  // namespace Engine
