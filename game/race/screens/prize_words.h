// How the race talks of its prizes.
#pragma once

#include <cstdint>
#include <string>

namespace pellavo {
class Items;
}

namespace Engine {

class CardMinigameModel;
class InventoryBingoService;
class PackageViewBase;

// "the power-ups"
std::string PrizeName(const pellavo::Items& items);
// "That takes you past the power-ups." or "Six more lanterns win the power-ups."
std::string WhereLanternsLead(const CardMinigameModel& race, std::int64_t lanterns);
// Its picture alone, where there is no room for an amount.
void ShowPrizeIcon(InventoryBingoService& inventory, const pellavo::Items& items, PackageViewBase& place);
// "1 lantern", "14 lanterns"
std::string CountLanterns(std::int64_t lanterns);

}  // namespace Engine
