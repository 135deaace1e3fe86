// Summaries of rounds, as a server might send them.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "protocol/cmdDataGameSummary.pb.h"

namespace Engine {

// One bingo, at this level.
pellavo::GameSummaryResponse UsualSummary(int level = 1);
// Everything that a round can bring.
pellavo::GameSummaryResponse FullSummary();
// A usual one with one more kind of reward, for each kind, by its name.
std::vector<std::pair<std::string, pellavo::GameSummaryResponse>> SummariesByReward();

}  // namespace Engine
