/*
 * Turns a kind's place in two lists into a rank: with three kinds in the first list they get -3,
 * -2 and -1, and the last list counts up from 1.
 */
#include "game/inventory/rows/type_order.h"

namespace Engine {

STAGE_REGISTER(PackageViewTypeOrderConfig);

int PackageViewTypeOrderConfig::RankOf(ItemType type) const {
    const auto first = std::ranges::find(_typesShowFirst, type);
    if (first != _typesShowFirst.end()) return static_cast<int>(first - _typesShowFirst.end());
    const auto last = std::ranges::find(_typesShowLast, type);
    return last == _typesShowLast.end() ? 0 : 1 + static_cast<int>(last - _typesShowLast.begin());
}

}  // namespace Engine
