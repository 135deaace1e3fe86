// How the race talks of its prizes.
#pragma once

#include <cstdint>
#include <string>

namespace pellavo {
class Items;
}

namespace Engine {

class InventoryBingoService;
class PackageViewBase;

// Its picture alone, where there is no room for an amount.
void ShowPrizeIcon(InventoryBingoService& inventory, const pellavo::Items& items, PackageViewBase& place);
// "1 lantern", "14 lanterns"
std::string CountLanterns(std::int64_t lanterns);

}  // namespace Engine
