// The parcel train: a chain of offers, most of them free. When the player takes the first one, the next moves up.
//
// practice/features/train.cpp has the table of offers. Those that cost money are packs of the catalogue. A
// RollingSaleAssetConfig such as assets/offers/ParcelTrain.json names the popup and the sign; another sale of this kind
// needs another such file.
#pragma once

#include <cstdint>
#include <memory>
#include <set>
#include <string>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/engine.h"
#include "game/catalogue/sellable.h"
#include "game/inventory/pending_reward.h"
#include "stage/core/event.h"
#include "stage/core/ordered_map.h"

namespace pellavo {
class RollingSale;
}

namespace Engine {

// How a sale looks. The server says which configuration to use.
class RollingSaleAssetConfig final : public stage::Asset {
public:
    bool ShowPopupAtTheBeginning = true;
    // The names of two templates: the sign on the lobby's sales tile, which is a ShopSaleBannerView, and the popup.
    std::string ButtonView, PopupName;
    STAGE_DESCRIBE(RollingSaleAssetConfig, (), ShowPopupAtTheBeginning, ButtonView, PopupName)
};

class RollingSalesFeature final : public BaseFeature {
public:
    // Raised when the sale's configuration has been loaded, so that the sale can be shown.
    stage::Event<> RollingSaleAssetLoaded;
    // Raised when no offer is left.
    stage::Event<> RollingSalesAreEmpty;
    // Raised when the offers have changed, when their prices are known, and after a claim that failed.
    stage::Event<> RollingSaleUpdated;

    // Whether the sale can be shown: its configuration is loaded, it has an offer left, and it lasts for at least
    // another second.
    bool Active() const;
    // The current sale. If there is none, a sale without offers.
    const pellavo::RollingSale& CurrentRollingSale() const;
    std::int64_t EndsAt() const;
    std::string ButtonView() const { return _config ? _config->ButtonView : std::string(); }
    // Null until the pack has been fetched.
    std::shared_ptr<const IShopPack> FindPack(const std::string& hri) const;

    // Fetches the sale and its configuration. If the configuration says so, opens the popup the first time that there
    // is a sale.
    void TryToFetchActiveSale();
    // Calls back with null if the claim failed.
    void ClaimFreeOffer(const std::string& offerId, RewardCallback onComplete);
    // Whether this free offer is being claimed at the moment.
    bool IsClaimed(const std::string& offerId) const { return _claimed.contains(offerId); }
    void ShowPopup() { ShowPopup(false); }

private:
    void Initialize() override;
    void SetRollingSales(const pellavo::RollingSale& sale);
    void FetchMissingPacks();
    void LoadLook();
    void ShowPopup(bool byItself);

    std::shared_ptr<const pellavo::RollingSale> _sale;
    std::shared_ptr<const RollingSaleAssetConfig> _config;
    stage::OrderedMap<std::string, std::shared_ptr<const IShopPack>> _shopPacks;
    std::set<std::string> _claimed;
    bool _wasShownAtStart = false;
};

}  // namespace Engine
