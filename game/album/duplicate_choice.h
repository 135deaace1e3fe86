// Chooses the doubles to trade for a chest: the cheapest first, and never the last copy of a card.
#pragma once

#include <cstdint>
#include <vector>

namespace Engine {

struct Duplicate {
    int Rarity = 1;
    // The number of copies that can be traded.
    std::int64_t Spare = 0;
    std::int64_t Selected = 0;
    // Whether copies of this card may be selected.
    bool IsEnabled = true;

    std::int64_t Stars() const { return Selected * Rarity; }
};

std::int64_t SelectedStars(const std::vector<Duplicate>& duplicates);
// Selects enough doubles to pay the price, and no more than necessary. If they are worth too little, selects all that
// are enabled. `duplicates` must be sorted by rarity, the lowest first.
void SelectDuplicates(std::vector<Duplicate>& duplicates, std::int64_t price);

}  // namespace Engine
