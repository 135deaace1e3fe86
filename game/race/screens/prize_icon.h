// A function that shows the prizes of a race as icons.
#pragma once

namespace pellavo {
class Items;
}

namespace Engine {

class InventoryBingoService;
class PackageViewBase;

// Shows the icons of a prize without amounts, where there is little room.
void ShowPrizeIcon(InventoryBingoService& inventory, const pellavo::Items& items, PackageViewBase& place);

}  // namespace Engine
