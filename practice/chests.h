// Chests, by the ids that the catalogue gives them.
#pragma once

#include <string>

namespace practice {

// How precious one is, from 0 for the plainest.
int RankOfChest(const std::string& chest);

}  // namespace practice
