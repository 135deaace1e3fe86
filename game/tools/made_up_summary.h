#pragma once

#include "protocol/cmdDataGameSummary.pb.h"

namespace Engine {

// Returns the summary of a made-up round in room 11, with a bit of everything and a new level.
pellavo::GameSummaryResponse MadeUpSummary();

}  // namespace Engine
