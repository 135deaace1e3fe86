// Which kinds of items a view shows first, and which last.
#pragma once

#include <vector>

#include "game/inventory/item_type.h"
#include "stage/assets/asset.h"
#include "stage/core/describe.h"

namespace Engine {

class PackageViewTypeOrderConfig final : public stage::Asset {
public:
    // Returns the kind's rank: rows with a lower rank are shown first. Kinds that are in neither list have rank 0,
    // which puts them between the two lists.
    int RankOf(ItemType type) const;

private:
    std::vector<ItemType> _typesShowFirst;
    std::vector<ItemType> _typesShowLast;

    STAGE_DESCRIBE(PackageViewTypeOrderConfig, (), _typesShowFirst, _typesShowLast)
};

}  // namespace Engine
