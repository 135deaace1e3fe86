/*
 * Converts a shop message from the server into a ShopModel. Read resolves each item against the
 * catalogue and hands it to ReadPack, which lets the revise callback alter a private copy of the
 * offer before contents and chest multiplier are derived from it. The finished model owns that
 * copy, but its pointers to catalogue packs and chests are borrowed, so the catalogue entries must
 * outlive it.
 */
#include "game/payments/shop_model.h"

#include <algorithm>

#include "content/gcShopPack.pb.h"
#include "framework/logs/debugger.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/package.h"
#include "game/catalogue/shop_pack.h"
#include "protocol/cmdDataShopGet.pb.h"

namespace Engine {

namespace {

using SegmentItem = pellavo::ShopGetResponse::Shop::Segment::SegmentItem;

constexpr std::string_view ChestMultiplierType = "chest";

// Returns the factor by which the first sale of the offer multiplies its chests. 1 without such a sale.
float ChestsSaleMultiplier(const SegmentItem& offer) {
    float multiplier = 1;
    // If several entries have the chest type, the last one wins.
    if (!offer.sales().empty())
        for (const auto& change : offer.sales(0).multipliers())
            if (change.itemtype() == ChestMultiplierType) multiplier = change.multiplier();
    return multiplier;
}

// Returns what the buyer gets. The amount of coins or credits is in a field of its own, which includes any sale.
pellavo::Items FinalItems(const SegmentItem& offer, const GameContentShopPack& pack) {
    // Without a final package, the catalogue's items apply unchanged.
    if (offer.finalpackages().empty()) return pack.Package->Items;
    const auto& final = offer.finalpackages(0);
    pellavo::Items items = final.package().items();
    if (!items.container().has_currencies()) return items;
    auto& currencies = *items.mutable_container()->mutable_currencies();
    // The final amount replaces the first entry's amount: a package listing 1000 credits with a
    // final amount of 1500 yields 1500. The check is needed because mutable_data(0) requires an
    // existing element.
    if (!currencies.bingocredits().data().empty())
        currencies.mutable_bingocredits()->mutable_data(0)->set_amount(final.finalamount());
    if (!currencies.coins().data().empty())
        currencies.mutable_coins()->mutable_data(0)->set_amount(final.finalamount());
    return items;
}

}  // namespace

// The first sale with a bonus package wins. The result points into SegmentedShopPackMetaData, so
// it is valid only while that offer lives.
const pellavo::Items* PackModel::TryGetBonusPackage() const {
    for (const auto& sale : SegmentedShopPackMetaData->sales())
        if (sale.has_bonuspackage()) return &sale.bonuspackage().items();
    return nullptr;
}

pellavo::Items CurrenciesOf(const pellavo::Items& items) {
    pellavo::Items shown;
    const auto& all = items.container().currencies();
    auto& currencies = *shown.mutable_container()->mutable_currencies();
    // Calling a mutable accessor creates the message, so without these checks the result would
    // report currencies that the bundle doesn't have.
    if (all.has_coins()) *currencies.mutable_coins() = all.coins();
    if (all.has_bingocredits()) *currencies.mutable_bingocredits() = all.bingocredits();
    if (all.has_gems()) *currencies.mutable_gems() = all.gems();
    return shown;
}

std::shared_ptr<const PackModel> ShopReader::ReadPack(
    const std::string& shopId, const SegmentItem& item, const GameContentShopPack& pack) const {
    auto offer = std::make_shared<SegmentItem>(item);
    // This must precede FinalItems and ChestsSaleMultiplier, which read the revised offer. The
    // callback must not be empty, since calling an empty std::function throws.
    _revise(*offer, pack);
    auto model = std::make_shared<PackModel>(pack);
    model->ShopId = shopId;
    model->Items = std::make_shared<const pellavo::Items>(FinalItems(*offer, pack));
    if (!pack.Source.chests().empty()) {
        const auto& chest = pack.Source.chests(0);
        // Only the pack's first chest counts. If the catalogue doesn't know it, ChestsInfo keeps
        // its defaults: a null chest and an amount of 0.
        if (const GameContentChest* const known = _content.TryGetChestByHri(chest.hri()))
            model->ChestsInfo = {known, chest.amount(), ChestsSaleMultiplier(*offer)};
    }
    model->SegmentedShopPackMetaData = std::move(offer);
    return model;
}

std::shared_ptr<const ShopModel> ShopReader::Read(const pellavo::ShopGetResponse::Shop& shop) const {
    auto model = std::make_shared<ShopModel>();
    model->Id = shop.id();
    model->Hri = shop.hri();
    model->Name = shop.name();
    model->Signature = shop.signature();
    model->SegmentId = shop.segment().id();
    for (const auto& item : shop.segment().items()) {
        const GameContentShopPack* const pack = _content.TryGetShopPackById(item.shoppack());
        if (!pack) {
            Debugger::LogError("[Feature][Shop] failed to get shop pack from game content",
                "shop: " + shop.name() + ", pack: " + item.displayprops().name());
            continue;
        }
        const auto& added = model->Packs.emplace_back(ReadPack(shop.id(), item, *pack));
        // Reads the sales from the revised offer, not from the server's item. A sale shared by
        // several packs is stored once, at the position where its id first appears.
        for (const auto& sale : added->SegmentedShopPackMetaData->sales())
            if (std::ranges::none_of(model->Sales, [&](const auto& known) { return known->id() == sale.id(); }))
                model->Sales.push_back(std::make_shared<const ShopModel::Sale>(sale));
    }
    return model;
}

}  // namespace Engine
