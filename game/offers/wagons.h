// Which offer stands in which wagon of the parcel train.
#pragma once

#include <string>
#include <vector>

namespace pellavo {
class RollingSale;
class RollingSale_Offer;
}  // namespace pellavo

namespace Engine {

struct WagonLoad {
    // None: the wagon has gone.
    const pellavo::RollingSale_Offer* Offer = nullptr;
    bool IsAvailable = false;
};

// `offerIds`: what stands in each wagon now, from the first one on. What is still to be had stays where it is.
std::vector<WagonLoad> LoadWagons(const std::vector<std::string>& offerIds, const pellavo::RollingSale& sale);

}  // namespace Engine
