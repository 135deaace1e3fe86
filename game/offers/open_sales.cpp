/*
 * Lists the sales that are open now, with a sign, an end and an action for a press. Run asks the
 * rolling sale first, then the letters of the inbox, then the two shops, and passes what they
 * offer to Add. Add drops entries that are nameless, over or already listed. The first entry with
 * a given Hri wins, so the order of the sources decides what a press opens.
 */
#include "game/offers/open_sales.h"

#include <algorithm>

#include "framework/assets/asset_bundles_service.h"
#include "framework/core/feature_resolver.h"
#include "framework/logs/debugger.h"
#include "game/island/treasure_island_feature.h"
#include "game/mail/inbox_feature.h"
#include "game/offers/bulletin_feature.h"
#include "game/offers/rolling_sales_feature.h"
#include "game/payments/shop_model.h"
#include "game/session/server_time_service.h"
#include "game/shop/shop_feature.h"
#include "protocol/cmdDataShopGet.pb.h"

namespace Engine {

namespace {

// Added to an asset name to get its sign: "Spring" becomes "Spring_Icon".
constexpr const char* Suffix = "_Icon";
// Stands in for a letter whose own sign doesn't exist. A shop sale without a sign is left out
// instead.
constexpr const char* PlainSign = "Default_Sale_Icon";

// Made for a single pass: Run moves the result out, and the disabled words are only referenced, so
// the caller's list must outlive the search.
class Search {
public:
    Search(const ServiceResolver& services, const std::vector<std::string>& disabledWords)
        : _features(services.Require<FeatureResolver>()),
          _assets(services.Require<IAssetBundlesService>()),
          _time(services.Require<ServerTimeService>()),
          _disabledWords(disabledWords) {}

    std::vector<OpenSale> Run() {
        AddTrain();
        for (const auto& letter : _features->Require<InboxFeature>()->Sales()) AddLetter(letter);
        // List a sale that is in both shops only once. The shop for credits is first in this list, so a press on the
        // sale opens that shop.
        for (const ShopType type : {ShopType::BingoCredits, ShopType::Coins})
            if (const auto shop = _features->Require<ShopFeature>()->TryGetShopModel(type))
                for (const auto& sale : shop->Sales) AddShopSale(*sale, type);
        return std::move(_found);
    }

private:
    void AddTrain() {
        const auto train = _features->Require<RollingSalesFeature>();
        if (train->Active()) Add({"train", train->ButtonView(), train->EndsAt(), [train] { train->ShowPopup(); }});
    }

    void AddLetter(const std::shared_ptr<MailMessage>& letter) {
        // Leave out offers for a treasure island that isn't open now.
        if (_features->Require<TreasureIslandFeature>()->IsTiSaleWhileFeatureInactive(letter->assetName)) return;
        const std::string sign = letter->assetName + Suffix;
        const auto bulletins = _features->Require<BulletinFeature>();
        Add({letter->hri, _assets->AssetExists(sign) ? sign : PlainSign, InboxFeature::GetSalesExpirationTime(*letter),
            [bulletins, letter] { bulletins->ShowSale(letter, letter->displayOrder); }});
    }

    void AddShopSale(const ShopModel::Sale& sale, ShopType type) {
        const auto& time = sale.timerange();
        const std::string sign = sale.assetname() + Suffix;
        // A disabled word counts anywhere in the Hri: "spring" also rules out "big_spring_sale".
        if (std::ranges::any_of(
                _disabledWords, [&](const auto& word) { return sale.hri().find(word) != std::string::npos; }) ||
            !_time->IsTimeSpanCurrentlyActive(time.startsat(), time.endsat()) || !_assets->AssetExists(sign))
            return;
        const auto shop = _features->Require<ShopFeature>();
        Add({sale.hri(), sign, time.endsat(), [shop, type] { shop->ShowShopPopup(type); }});
    }

    void Add(OpenSale sale) {
        if (sale.Hri.empty()) return Debugger::LogError("[Controller][SalesButton] hri IsNullOrEmpty", sale.Sign);
        // An end of zero or less means that the sale has no end. Otherwise it is over as soon as
        // no time is left, including exactly zero.
        const bool isOver = sale.EndsAt > 0 && _time->TimeLeft(sale.EndsAt) <= stage::Ticks::zero();
        // Only the Hri is compared, so a later entry is dropped even if its sign, end or action
        // differs.
        if (!isOver && std::ranges::find(_found, sale.Hri, &OpenSale::Hri) == _found.end())
            _found.push_back(std::move(sale));
    }

    const std::shared_ptr<FeatureResolver> _features;
    const std::shared_ptr<IAssetBundlesService> _assets;
    const std::shared_ptr<ServerTimeService> _time;
    const std::vector<std::string>& _disabledWords;
    std::vector<OpenSale> _found;
};

}  // namespace

std::vector<OpenSale> FindOpenSales(const ServiceResolver& services, const std::vector<std::string>& disabledWords) {
    return Search(services, disabledWords).Run();
}

}  // namespace Engine
