// Summaries of rounds, as a server might send them.
#pragma once

#include "protocol/cmdDataGameSummary.pb.h"

namespace Engine {

// One bingo, at this level.
pellavo::GameSummaryResponse UsualSummary(int level = 1);
// Everything that a round can bring.
pellavo::GameSummaryResponse FullSummary();

}  // namespace Engine
