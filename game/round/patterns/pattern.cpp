/*
 * Gathers the complete patterns of a card; adding a result, even a disqualifying one, marks the
 * whole group as successful.
 */
#include "game/round/patterns/pattern.h"

#include <algorithm>

namespace Engine {

bool PatternsGroupResult::HasDisqualifying() const {
    return std::any_of(
        PatternResults.begin(), PatternResults.end(), [](const PatternResult& result) { return result.Disqualify; });
}

void PatternsGroupResult::Add(PatternResult result) {
    Successful = true;
    PatternResults.push_back(std::move(result));
}

}  // namespace Engine
