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

// `offerIds` names the offer on each wagon now, from the first wagon on. Offers that are still there keep their wagon.
std::vector<WagonLoad> LoadWagons(const std::vector<std::string>& offerIds, const pellavo::RollingSale& sale);

}  // namespace Engine
