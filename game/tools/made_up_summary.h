#pragma once

#include "protocol/cmdDataGameSummary.pb.h"

namespace Engine {

// Of a round that never was, in room 11: a bit of everything, and a new level.
pellavo::GameSummaryResponse MadeUpSummary();

}  // namespace Engine
