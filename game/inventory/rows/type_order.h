// Which kinds of items a view shows first, and which last.
#pragma once

#include <vector>

#include "game/inventory/item_type.h"
#include "stage/assets/asset.h"
#include "stage/core/describe.h"

namespace Engine {

class PackageViewTypeOrderConfig final : public stage::Asset {
public:
    // Rows are sorted by this rank. Kinds that neither list names have rank 0, and keep their order between the two
    // lists.
    int RankOf(ItemType type) const;

private:
    std::vector<ItemType> _typesShowFirst;
    std::vector<ItemType> _typesShowLast;

    STAGE_DESCRIBE(PackageViewTypeOrderConfig, (), _typesShowFirst, _typesShowLast)
};

}  // namespace Engine
