/*
 * Matches a sale's offers to wagons in two passes: a wagon first gets back the offer whose id it
 * carried, then gaps are filled from what is left, available offers before merely visible ones.
 * The result points into `sale`, which must outlive it.
 */
#include "game/offers/wagons.h"

#include <algorithm>

#include "protocol/sharedRollingSale.pb.h"

namespace Engine {

std::vector<WagonLoad> LoadWagons(const std::vector<std::string>& offerIds, const pellavo::RollingSale& sale) {
    std::vector<WagonLoad> waiting;
    for (const auto& offer : sale.availableoffers()) waiting.push_back({&offer, true});
    for (const auto& offer : sale.extravisibleoffers()) waiting.push_back({&offer, false});

    std::vector<WagonLoad> wagons(offerIds.size());
    const auto load = [&](WagonLoad& wagon, std::vector<WagonLoad>::iterator offer) {
        if (offer == waiting.end()) return;
        wagon = *offer;
        waiting.erase(offer);
    };
    for (std::size_t i = 0; i < wagons.size(); ++i)
        load(wagons[i],
            std::ranges::find_if(waiting, [&](const auto& load) { return load.Offer->id() == offerIds[i]; }));
    // This has to follow the pass by id, or a gap could take an offer that belongs to a later
    // wagon.
    for (WagonLoad& wagon : wagons)
        if (!wagon.Offer) load(wagon, waiting.begin());
    return wagons;
}

}  // namespace Engine
