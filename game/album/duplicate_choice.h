// Which doubles are given up for a chest: the cheapest first, and never the last copy.
#pragma once

#include <cstdint>
#include <vector>

namespace Engine {

struct Duplicate {
    int Rarity = 1;
    // Copies that can be given.
    std::int64_t Spare = 0;
    std::int64_t Selected = 0;
    // Off: it is out of the question.
    bool IsEnabled = true;

    std::int64_t Stars() const { return Selected * Rarity; }
};

std::int64_t SelectedStars(const std::vector<Duplicate>& duplicates);
// Sorted by rarity. Reaches the price if that is possible, and then overshoots by as little as it can with these.
void SelectDuplicates(std::vector<Duplicate>& duplicates, std::int64_t price);

}  // namespace Engine
