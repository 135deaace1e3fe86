// Whatever the player can buy at this moment on special terms, as the lobby's tile shows it: the train of parcels,
// offers that came by letter, and the shop's sales.
//
// The shop's shelves, their order and the days on which they cost less are written in practice/shop.json. A sale called
// "NightFair" has the sign NightFair_Icon, a template on "offers/SaleSign".
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "framework/core/service_resolver.h"
#include "framework/engine.h"

namespace Engine {

struct OpenSale {
    // A sale that is here again is the same one.
    std::string Hri;
    // The template of its sign, a ShopSaleBannerView.
    std::string Sign;
    // Milliseconds since 1970, by the server's clock; 0 for one that stays.
    std::int64_t EndsAt = 0;
    // Leads there.
    std::function<void()> Show;
};

// In their order on the tile. Shop sales whose name has one of these words are left out.
std::vector<OpenSale> FindOpenSales(
    const ServiceResolver& services, const std::vector<std::string>& disabledWords = {});

}  // namespace Engine
