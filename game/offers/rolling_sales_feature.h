// The parcel train: a chain of offers, most of them free. Who takes the first one sees the next move up.
//
// What the wagons bring is a table in practice/features/train.cpp; what costs money is a pack of the catalogue. Look
// and sign are named by a RollingSaleAssetConfig such as assets/offers/ParcelTrain.json: another sale of this kind is
// another such file.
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

// The server names it, and it says how the sale looks.
class RollingSaleAssetConfig final : public stage::Asset {
public:
    bool ShowPopupAtTheBeginning = true;
    // Templates: its sign on the lobby's sales tile, a ShopSaleBannerView, and its popup.
    std::string ButtonView, PopupName;
    STAGE_DESCRIBE(RollingSaleAssetConfig, (), ShowPopupAtTheBeginning, ButtonView, PopupName)
};

class RollingSalesFeature final : public BaseFeature {
public:
    // The sale has its pictures, and can be shown.
    stage::Event<> RollingSaleAssetLoaded;
    // Everything was taken.
    stage::Event<> RollingSalesAreEmpty;
    // Offers have changed, or their prices have come.
    stage::Event<> RollingSaleUpdated;

    // Whether there is anything to take, and time for it.
    bool Active() const;
    // Without offers when there is none.
    const pellavo::RollingSale& CurrentRollingSale() const;
    std::int64_t EndsAt() const;
    std::string ButtonView() const { return _config ? _config->ButtonView : std::string(); }
    // Nothing until it has come.
    std::shared_ptr<const IShopPack> FindPack(const std::string& hri) const;

    // Whenever the lobby opens.
    void TryToFetchActiveSale();
    // Without a reward it was refused or lost.
    void ClaimFreeOffer(const std::string& offerId, RewardCallback onComplete);
    // And not answered yet.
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
