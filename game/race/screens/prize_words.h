// How races show prizes and count lanterns.
#pragma once

#include <cstdint>
#include <string>

namespace pellavo {
class Items;
}

namespace Engine {

class InventoryBingoService;
class PackageViewBase;

// Shows the icons of a prize without amounts, where there is little room.
void ShowPrizeIcon(InventoryBingoService& inventory, const pellavo::Items& items, PackageViewBase& place);
// "1 lantern", "14 lanterns"
std::string DescribeLanterns(std::int64_t lanterns);

}  // namespace Engine
