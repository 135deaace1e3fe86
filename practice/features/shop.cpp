// The shop: what it offers to a player, and the purchase of packs, for money, vouchers or the game's currencies.
#include <algorithm>
#include <cmath>

#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/features/garage.h"
#include "practice/features/loyalty.h"
#include "practice/features/seller.h"
#include "practice/handlers.h"
#include "practice/json_table.h"
#include "practice/levels.h"
#include "practice/option.h"
#include "practice/player.h"
#include "practice/rows.h"
#include "practice/server.h"
#include "practice/shop.pb.h"
#include "practice/shop_text.h"
#include "practice/trades.h"
#include "practice/wallet.h"
#include "protocol/cmdDataPurchaseIntent.pb.h"
#include "protocol/cmdDataShopGet.pb.h"
#include "protocol/cmdDataShopPackFetch.pb.h"
#include "protocol/cmdDataShopPurchase.pb.h"
#include "protocol/cmdDataShopPurchaseConsume.pb.h"
#include "protocol/cmdFacebookCompletePurchase.pb.h"

namespace practice {

namespace {

using std::chrono::days;
using Shelf = pellavo::ShopGetResponse::Shop;
using Offer = Shelf::Segment::SegmentItem;

constexpr int NotSoldError = 26, BadReceipt = 27;
// How many unfinished purchases a player can have. When there are more, the oldest is forgotten.
constexpr int OpenIntents = 20;

std::vector<const Seller*>& Sellers() {
    static std::vector<const Seller*> sellers;
    return sellers;
}

const Option todaysSale{
    "--sale NAME", "runs this sale today: night_fair, parcel_day, yard_sale, evening_bag, saturday_stall or train"};

const Shop& TheShop() {
    static const auto shop = ReadTable<Shop>("shop.json", ShopText);
    return shop;
}

const pellavo::ShopPack* FindPack(const std::string& id) { return FindRow(Catalogue().shoppacks(), id); }

// The times of sales, which run from midnight to midnight

std::chrono::sys_days DayOf(const Server& server) { return std::chrono::floor<days>(server.UtcNow()); }

bool RunsOn(const Server& server, const Shop::Sale& sale, std::chrono::sys_days day) {
    if (day == DayOf(server) && todaysSale.Of(server) == sale.name()) return true;
    return std::ranges::find(sale.days(), static_cast<int>(std::chrono::weekday(day).c_encoding())) !=
           sale.days().end();
}

std::int64_t Milliseconds(std::chrono::sys_days day) {
    return std::chrono::floor<std::chrono::milliseconds>(day).time_since_epoch().count();
}

// Sets when the sale begins and ends. Consecutive days are one sale, such as a weekend.
void SetTimeRange(const Server& server, const Shop::Sale& sale, Shelf::Sale::TimeRange& range) {
    std::chrono::sys_days begin = DayOf(server), end = begin + days(1);
    while (RunsOn(server, sale, begin - days(1)) && end - begin < days(7)) begin -= days(1);
    while (RunsOn(server, sale, end) && end - begin < days(7)) end += days(1);
    range.set_startsat(Milliseconds(begin));
    range.set_endsat(Milliseconds(end));
}

std::int64_t NextChange(const Server& server) {
    const auto running = [&](std::chrono::sys_days day) {
        std::vector<bool> sales;
        for (const auto& sale : TheShop().sales()) sales.push_back(RunsOn(server, sale, day));
        return sales;
    };
    for (auto day = DayOf(server) + days(1); day <= DayOf(server) + days(7); day += days(1))
        if (running(day) != running(DayOf(server))) return Milliseconds(day);
    return 0;
}

float MultiplierFor(const Offer& offer, const std::string& kind) {
    for (const auto& sale : offer.sales())
        for (const auto& change : sale.multipliers())
            if (change.itemtype() == kind) return change.multiplier();
    return 1;
}

// The shop's offers

int ShopBonusPercent(Player& player) {
    return LoyaltyTierOf(player).bonuses().bonusvcpurchasepct() + LevelBonuses(player).shopcurrencybonusamountpct();
}

// Sets how many coins or credits the player gets. Coins are multiplied by the level tier, and both get a bonus. Other
// items in a pack don't change.
void SetFinalPackage(Player& player, const pellavo::Items& goods, Offer& offer) {
    const auto& currencies = goods.container().currencies();
    const bool isCoins = !currencies.coins().data().empty();
    if (!isCoins && currencies.bingocredits().data().empty()) return;
    const std::int64_t amount = isCoins ? currencies.coins().data(0).amount() * LevelTierOf(player)
                                        : currencies.bingocredits().data(0).amount();
    const std::int64_t usual = amount * (100 + ShopBonusPercent(player)) / 100;
    const float sale = MultiplierFor(offer, isCoins ? "coins" : "bingoCredits");
    const int final = static_cast<int>(std::lround(static_cast<double>(usual) * sale));
    auto& package = *offer.add_finalpackages();
    *package.mutable_package()->mutable_items() = MakeItems({{isCoins ? "coins" : "bingoCredits", final}});
    package.set_finalamount(final);
    package.set_multiplier(sale);
    if (final != usual) offer.mutable_displayprops()->set_originalvalue(static_cast<int>(usual));
}

// Replaces a pack that costs gems with the cheaper pack of this sale. Returns false if the sale doesn't have this pack.
bool Replace(Offer& offer, const Shop::Sale& sale) {
    const auto cheaper = sale.packs().find(offer.shoppack());
    if (cheaper == sale.packs().end()) return false;
    const auto& before = PackageItems(FindPack(offer.shoppack())->pricepackage()).container().currencies();
    offer.mutable_displayprops()->set_originalprice(static_cast<int>(before.gems().data(0).amount()));
    offer.set_shoppack(cheaper->second);
    return true;
}

void FillOffer(Player& player, const std::string& shop, Offer& offer) {
    // Prices in coins rise with the level tier, so there is a pack for each tier.
    constexpr std::string_view Tier = "{tier}";
    if (const auto place = offer.shoppack().find(Tier); place != std::string::npos)
        offer.mutable_shoppack()->replace(place, Tier.size(), std::to_string(LevelTierOf(player)));
    const pellavo::ShopPack* const pack = FindPack(offer.shoppack());
    if (!pack) throw std::runtime_error("shop.json: the catalogue has no shop pack " + offer.shoppack());
    offer.set_signature(shop + "-" + pack->id());
    if (offer.displayprops().name().empty()) offer.mutable_displayprops()->set_name(pack->name());
    for (const auto& sale : TheShop().sales()) {
        if (sale.shop() != shop || !RunsOn(player.GetServer(), sale, DayOf(player.GetServer()))) continue;
        if (!sale.packs().empty() && !Replace(offer, sale)) continue;
        auto& added = *offer.add_sales();
        added = sale.sale();
        added.set_hri(sale.name());
        added.set_id(sale.name() + "-" + shop);
        offer.mutable_signature()->append("-" + sale.name());
        SetTimeRange(player.GetServer(), sale, *added.mutable_timerange());
    }
    if (pack->pricepackage().empty()) SetFinalPackage(player, PackageItems(pack->package()), offer);
}

// Calls visit(name, shop) for each tab except the garage.
template <class TVisitor>
void VisitShops(pellavo::ShopGetResponse& answer, const TVisitor& visit) {
    const auto* const reflection = answer.GetReflection();
    std::vector<const google::protobuf::FieldDescriptor*> fields;
    reflection->ListFields(answer, &fields);
    for (const auto* const field : fields)
        if (!field->is_repeated() && field->message_type() == Shelf::descriptor())
            visit(field->name(), static_cast<Shelf&>(*reflection->MutableMessage(&answer, field)));
}

void FillGarage(Player& player, pellavo::ShopGetResponse& answer) {
    if (LevelOf(player) < LevelForGarage) return answer.clear_garage();
    for (auto& category : *answer.mutable_garage()) {
        auto& shelf = *category.mutable_shop();
        shelf.set_name(category.categoryname());
        for (auto& offer : *shelf.mutable_segment()->mutable_items()) FillOffer(player, "garage", offer);
    }
}

pellavo::ShopGetResponse ShowShop(Player& player) {
    pellavo::ShopGetResponse answer = TheShop().shops();
    VisitShops(answer, [&](const std::string& name, Shelf& shop) {
        shop.set_id(name);
        shop.set_hri(name);
        shop.set_signature("shop-" + name);
        for (auto& offer : *shop.mutable_segment()->mutable_items()) FillOffer(player, name, offer);
    });
    answer.set_nextupdatetimestamp(NextChange(player.GetServer()));
    FillGarage(player, answer);
    for (const Seller* const seller : Sellers())
        if (seller->Shows) seller->Shows(player, answer);
    return answer;
}

void GetShop(Player& player, const pellavo::ShopGetRequest&, pellavo::ShopGetResponse& answer) {
    answer = ShowShop(player);
}

// Describes packs for offers outside the shop. Unknown packs are left out.
void FetchPacks(Player&, const pellavo::ShopPackFetchRequest& request, pellavo::ShopPackFetchResponse& answer) {
    for (const std::string& id : request.shoppacks()) {
        const pellavo::ShopPack* const pack = FindPack(id);
        if (!pack) continue;
        auto& told = *answer.add_shoppacks();
        told.set_id(pack->id());
        told.set_hri(pack->hri());
        told.set_giftable(pack->giftable());
        told.set_modifiable(pack->modifiable());
        *told.mutable_package()->mutable_items() = PackageItems(pack->package());
        const auto& price = pack->pricetag();
        auto& tag = *told.mutable_pricetag();
        tag.set_playstore(price.playstore());
        tag.set_appstore(price.appstore());
        tag.set_amazon(price.amazon());
        tag.set_facebook(price.facebook());
        tag.set_price(price.price());
        tag.set_priceincents(price.priceincents());
    }
}

// Purchases

// Finds the offer for this pack in the shop. `signature` names the sales that the player has seen. Nullopt if one of
// these sales has ended, or if the shop doesn't offer the pack.
std::optional<Offer> FindOffer(Player& player, const std::string& pack, const std::string& signature = {}) {
    pellavo::ShopGetResponse shown = ShowShop(player);
    std::optional<Offer> found;
    const auto look = [&](const Shelf& shop) {
        for (const auto& offer : shop.segment().items())
            if (offer.shoppack() == pack && offer.signature().starts_with(signature) && !found) found = offer;
    };
    VisitShops(shown, [&](const std::string&, const Shelf& shop) { look(shop); });
    for (const auto& category : shown.garage()) look(category.shop());
    return found;
}

bool IsSold(Player& player, const std::string& pack, const std::string& signature) {
    if (HasCarOrPart(player, PackageItems(FindPack(pack)->package()))) return false;
    return FindOffer(player, pack, signature).has_value() || std::ranges::any_of(Sellers(), [&](const Seller* seller) {
        return seller->Sells && seller->Sells(player, pack);
    });
}

pellavo::Items GoodsOf(Player& player, const pellavo::ShopPack& pack) {
    for (const Seller* const seller : Sellers())
        if (const auto goods = seller->Gives ? seller->Gives(player, pack.id()) : std::nullopt) return *goods;
    const auto offer = FindOffer(player, pack.id()).value_or(Offer());
    pellavo::Items goods =
        offer.finalpackages().empty() ? PackageItems(pack.package()) : offer.finalpackages(0).package().items();
    for (const auto& chest : pack.chests())
        goods.MergeFrom(MakeItems({{"chests/" + chest.hri(),
            std::lround(static_cast<float>(chest.amount()) * MultiplierFor(offer, "chest"))}}));
    for (const auto& sale : offer.sales()) goods.MergeFrom(sale.bonuspackage().items());
    return goods;
}

struct Delivery {
    std::string cri, pack, transaction;
    pellavo::Items removed, goods;
};

void DeliverGoods(Player& player, const Delivery& delivery) {
    pellavo::ShopPurchaseConsume push;
    push.set_cri(delivery.cri);
    push.set_shoppackid(delivery.pack);
    push.set_consumetransactionid(delivery.transaction);
    *push.mutable_removeditems() = delivery.removed;
    *push.mutable_receiveditems() = delivery.goods;
    player.GetServer().Part<Trades>().Report(player, "money", -MoneyPaid(push));
    for (const Seller* const seller : Sellers())
        if (seller->Sold) seller->Sold(player, push);
    *push.mutable_receiveditems() = Grant(player, push.receiveditems());
    player.PushAfterAnswer(push);
}

// Removes the latest unfinished purchase that matches, and returns it.
template <class TMatch>
std::optional<ShopMemory::Intent> TakeIntent(Player& player, const TMatch& matches) {
    auto& intents = *player.Change<ShopMemory>().mutable_intents();
    for (int i = intents.size() - 1; i >= 0; --i) {
        if (!matches(intents[i])) continue;
        const ShopMemory::Intent taken = intents[i];
        intents.DeleteSubrange(i, 1);
        return taken;
    }
    return {};
}

void AgreeToSell(
    Player& player, const pellavo::PurchaseIntentRequest& request, pellavo::PurchaseIntentResponse& answer) {
    const pellavo::ShopPack* const pack = FindPack(request.shoppackid());
    if (!pack || !pack->pricepackage().empty() || !IsSold(player, pack->id(), request.meta().signature()))
        throw Refusal{NotSoldError};
    auto& memory = player.Change<ShopMemory>();
    memory.set_lastintent(memory.lastintent() + 1);
    if (memory.intents_size() >= OpenIntents) memory.mutable_intents()->DeleteSubrange(0, 1);
    auto& intent = *memory.add_intents();
    intent.set_requestid("intent-" + std::to_string(memory.lastintent()));
    intent.set_cri(request.cri());
    intent.set_shoppack(pack->id());
    *intent.mutable_items() = GoodsOf(player, *pack);
    answer.set_requestid(intent.requestid());
    answer.set_cri(request.cri());
    // With the provider "bt", players pay on a web page, and the client sends no receipt. Deliver the purchase now, as
    // if the player had paid.
    if (request.provider() != "bt") return;
    const auto paid = TakeIntent(player, [&](const auto& other) { return other.requestid() == answer.requestid(); });
    DeliverGoods(player, {.cri = paid->cri(), .pack = paid->shoppack(), .goods = paid->items()});
}

// Receipts consist of "practice-receipt-", the store's transaction and the product. Returns the transaction, or an
// empty string if the receipt is for something else.
std::string ReadReceipt(const std::string& receipt, const pellavo::ShopPack& pack) {
    constexpr std::string_view Beginning = "practice-receipt-";
    const auto& tag = pack.pricetag();
    for (const std::string& product : {tag.playstore(), tag.appstore(), tag.amazon()}) {
        const std::string ending = "-" + product;
        if (!product.empty() && receipt.starts_with(Beginning) && receipt.ends_with(ending) &&
            receipt.size() > Beginning.size() + ending.size())
            return receipt.substr(Beginning.size(), receipt.size() - Beginning.size() - ending.size());
    }
    return {};
}

void SendEarlierDelivery(Player& player, const pellavo::ShopPurchaseRequest& request, const std::string& transaction) {
    pellavo::ShopPurchaseConsume push;
    push.set_cri(request.cri());
    push.set_shoppackid(request.shoppackid());
    push.set_consumetransactionid(transaction);
    push.set_fulfilled(true);
    player.PushAfterAnswer(push);
}

void SellForReceipt(Player& player, const pellavo::ShopPurchaseRequest& request, const pellavo::ShopPack& pack) {
    const std::string transaction = ReadReceipt(request.payload(), pack);
    if (transaction.empty()) throw Refusal{BadReceipt};
    auto& receipts = *player.Change<ShopMemory>().mutable_receipts();
    if (std::ranges::find(receipts, request.payload()) != receipts.end())
        return SendEarlierDelivery(player, request, transaction);
    *receipts.Add() = request.payload();
    const auto intent = TakeIntent(player, [&](const auto& other) { return other.shoppack() == pack.id(); });
    DeliverGoods(player, {.cri = request.cri(),
                             .pack = pack.id(),
                             .transaction = transaction,
                             .goods = intent ? intent->items() : GoodsOf(player, pack)});
}

void Purchase(Player& player, const pellavo::ShopPurchaseRequest& request, pellavo::ShopPurchaseResponse& answer) {
    const pellavo::ShopPack* const pack = FindPack(request.shoppackid());
    const bool isRealMoney = pack && pack->pricepackage().empty();
    if (!pack || request.isfake() || (request.usevc() && isRealMoney)) throw Refusal{NotSoldError};
    answer.set_cri(request.cri());
    if (isRealMoney && !request.usevoucher()) return SellForReceipt(player, request, *pack);
    if (!IsSold(player, pack->id(), request.signature())) throw Refusal{NotSoldError};
    const pellavo::Items price = isRealMoney ? MakeItems({{"voucherCents", pack->pricetag().priceincents()}})
                                             : PackageItems(pack->pricepackage());
    const pellavo::Items goods = GoodsOf(player, *pack);
    DeliverGoods(player, {.cri = request.cri(), .pack = pack->id(), .removed = Charge(player, price), .goods = goods});
}

// Delivers a purchase for which the social network has taken the money.
void CompleteCanvasPayment(Player& player, const pellavo::FacebookCompletePurchaseRequest& request,
    pellavo::FacebookCompletePurchaseResponse&) {
    // The client repeats the request if the answer was lost, but the purchase has been delivered already.
    const auto& receipts = player.Recall<ShopMemory>().receipts();
    if (std::ranges::find(receipts, request.payment_id()) != receipts.end()) return;
    const auto intent =
        TakeIntent(player, [&](const auto& other) { return other.requestid() == request.request_id(); });
    if (!intent) throw Refusal{BadReceipt};
    player.Change<ShopMemory>().add_receipts(request.payment_id());
    DeliverGoods(player, {.cri = intent->cri(),
                             .pack = intent->shoppack(),
                             .transaction = request.payment_id(),
                             .goods = intent->items()});
}

const Handlers shopHandlers{
    Command("ShopGet", GetShop),
    Command("ShopPackFetch", FetchPacks),
    Command("PurchaseIntent", AgreeToSell),
    Command("ShopPurchase", Purchase),
    Post("/facebook/complete-purchase", CompleteCanvasPayment),
};

}  // namespace

Seller::Listing::Listing(const Seller& seller) { Sellers().push_back(&seller); }

pellavo::Items WithShopBonus(Player& player, const std::string& pack) {
    pellavo::Items goods = PackageItems(FindPack(pack)->package());
    if (goods.container().currencies().has_bingocredits())
        for (auto& credits : *goods.mutable_container()->mutable_currencies()->mutable_bingocredits()->mutable_data())
            credits.set_amount(credits.amount() * (100 + ShopBonusPercent(player)) / 100);
    return goods;
}

int PriceInCents(const std::string& pack) {
    const pellavo::ShopPack* const row = FindPack(pack);
    return row && row->pricepackage().empty() ? row->pricetag().priceincents() : 0;
}

int MoneyPaid(const pellavo::ShopPurchaseConsume& push) {
    return push.removeditems().has_container() ? 0 : PriceInCents(push.shoppackid());
}

}  // namespace practice
