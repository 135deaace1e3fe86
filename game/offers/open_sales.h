// The sales that are open now, as the lobby's sales tile shows them: the parcel train, offers from letters, and sales
// of the shop.
//
// practice/shop.json says what the shop offers, in which order, and on which days it has a sale. The tile shows a shop
// sale only if it has a sign. For the "assetName" ShopSaleNightFair, that is the template ShopSaleNightFair_Icon, made
// from "offers/SaleSign".
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "framework/core/service_resolver.h"
#include "framework/engine.h"

namespace Engine {

struct OpenSale {
    // Identifies the sale. If the same sale is held again later, it has the same name.
    std::string Hri;
    // The template of the sale's sign, a ShopSaleBannerView.
    std::string Sign;
    // Milliseconds since 1970, by the server's clock; 0 for a sale without an end.
    std::int64_t EndsAt = 0;
    std::function<void()> Show;
};

// Returns the open sales in the order in which the tile shows them. Leaves out shop sales with one of the
// `disabledWords` in their name.
std::vector<OpenSale> FindOpenSales(
    const ServiceResolver& services, const std::vector<std::string>& disabledWords = {});

}  // namespace Engine
