// Decides which offer goes on which wagon of the parcel train.
#pragma once

#include <string>
#include <vector>

namespace pellavo {
class RollingSale;
class RollingSale_Offer;
}  // namespace pellavo

namespace Engine {

struct WagonLoad {
    // Null if no offer is left for this wagon.
    const pellavo::RollingSale_Offer* Offer = nullptr;
    bool IsAvailable = false;
};

// `offerIds` contains the id of the offer on each wagon, beginning with the first wagon. An offer that is still part of
// the sale stays on its wagon.
std::vector<WagonLoad> LoadWagons(const std::vector<std::string>& offerIds, const pellavo::RollingSale& sale);

}  // namespace Engine
