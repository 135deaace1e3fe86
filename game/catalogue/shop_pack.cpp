/*
 * Offers a shop pack's row through the IShopPack interface. Most answers are read from the row on
 * each call. Whether a price package exists decides between real money and the game's own
 * currencies.
 */
#include "game/catalogue/shop_pack.h"

#include "content/gcShopPack.pb.h"
#include "game/catalogue/package.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

// Keeps the addresses of all three arguments, so they must outlive the pack. The bundle name stays
// empty until SetBundleName is called.
GameContentShopPack::GameContentShopPack(
    const pellavo::ShopPack& row, const GameContentPackage& package, const GameContentPackage* pricePackage)
    : Package(&package),
      PricePackage(pricePackage),
      Name(row.name()),
      MarketingCategory(row.marketingcategory()),
      Source(row) {}

const std::string& GameContentShopPack::Id() const { return Source.id(); }
const std::string& GameContentShopPack::Hri() const { return Source.hri(); }
const std::string& GameContentShopPack::Price() const { return Source.pricetag().price(); }
int GameContentShopPack::PriceInCents() const { return Source.pricetag().priceincents(); }

const std::string& GameContentShopPack::GetPricePointForProvider(PurchaseProvider provider) const {
    return PricePointOf(Source.pricetag(), provider);
}

// Returns the shared empty message for real money packs, so callers get a valid reference in both
// cases.
const pellavo::Items& GameContentShopPack::PriceItems() const {
    return PricePackage ? PricePackage->Items : pellavo::Items::default_instance();
}

}  // namespace Engine
