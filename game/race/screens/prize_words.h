// Functions that show the prizes of a race as icons, and a number of lanterns as text.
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
// Returns a text such as "1 lantern" or "14 lanterns".
std::string DescribeLanterns(std::int64_t lanterns);

}  // namespace Engine
