#include "game/album/duplicate_choice.h"

#include <algorithm>
#include <ranges>

namespace Engine {

std::int64_t SelectedStars(const std::vector<Duplicate>& duplicates) {
    std::int64_t stars = 0;
    for (const Duplicate& duplicate : duplicates) stars += duplicate.Stars();
    return stars;
}

void SelectDuplicates(std::vector<Duplicate>& duplicates, std::int64_t price) {
    std::int64_t missing = price;
    for (Duplicate& duplicate : duplicates) {
        const std::int64_t wanted = (std::max<std::int64_t>(missing, 0) + duplicate.Rarity - 1) / duplicate.Rarity;
        duplicate.Selected = duplicate.IsEnabled ? std::min(wanted, duplicate.Spare) : 0;
        missing -= duplicate.Stars();
    }
    // The selected cards may have more stars than the chest costs. Deselect cards that aren't needed, the rarest first.
    for (Duplicate& duplicate : duplicates | std::views::reverse) {
        if (missing >= 0) return;
        const std::int64_t freed = std::min(-missing / duplicate.Rarity, duplicate.Selected);
        duplicate.Selected -= freed;
        missing += freed * duplicate.Rarity;
    }
}

}  // namespace Engine
