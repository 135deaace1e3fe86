/*
 * Keeps the rolling sale as the server last sent it, and completes it with two things that load
 * separately: the shop packs of its offers and the config with its look. Fetches, purchases and
 * free claims all pass through SetRollingSales(), which replaces `_sale`, requests unknown packs
 * and raises the events. Listeners must expect several updates for one sale, the first perhaps
 * before its packs are there.
 */
#include "game/offers/rolling_sales_feature.h"

#include "framework/assets/asset_bundles_service.h"
#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "framework/ui/popups/popup_service.h"
#include "game/inventory/trade_feature.h"
#include "game/offers/rolling_sales_popup.h"
#include "game/offers/shop_pack_fetch.h"
#include "game/payments/payments_service.h"
#include "game/session/server_time_service.h"
#include "game/session/state_ids.h"
#include "protocol/cmdDataRollingSaleClaimFreeOffer.pb.h"
#include "protocol/cmdDataRollingSaleGet.pb.h"
#include "protocol/cmdDataShopPurchaseConsume.pb.h"

namespace Engine {

STAGE_REGISTER(RollingSaleAssetConfig);

namespace {

bool IsEmpty(const pellavo::RollingSale& sale) {
    // Offers that are only extra visible are enough to keep a sale from being empty.
    return sale.availableoffers().empty() && sale.extravisibleoffers().empty();
}

}  // namespace

void RollingSalesFeature::Initialize() {
    // Handle every purchase, even one that was paid for in an earlier session and is delivered now.
    Keep(GetService<PaymentsService>()->OnPurchaseCompleted.Subscribe([this](const PurchaseResult& result) {
        if (result.Data().has_rollingsale()) SetRollingSales(result.Data().rollingsale());
    }));
}

const pellavo::RollingSale& RollingSalesFeature::CurrentRollingSale() const {
    // Without a sale, callers get an empty message and need no null check. Don't hold on to the
    // reference, as SetRollingSales() replaces the object behind it.
    return _sale ? *_sale : pellavo::RollingSale::default_instance();
}

std::int64_t RollingSalesFeature::EndsAt() const { return CurrentRollingSale().endsat(); }

bool RollingSalesFeature::Active() const {
    // Until LoadLook() has succeeded once, no sale is active. A sale also counts as over when less
    // than a second is left.
    return _config && !IsEmpty(CurrentRollingSale()) &&
           GetService<ServerTimeService>()->TimeLeft(EndsAt()) >= std::chrono::seconds(1);
}

std::shared_ptr<const IShopPack> RollingSalesFeature::FindPack(const std::string& hri) const {
    const auto* const pack = _shopPacks.Find(hri);
    return pack ? *pack : nullptr;
}

void RollingSalesFeature::TryToFetchActiveSale() {
    // The captured pointer keeps the old sale alive, so a new one can't get the same address.
    // Equal pointers therefore mean that there was no update during the request.
    GetSocketService()->Emit<pellavo::RollingSaleGetResponse>(
        pellavo::RollingSaleGetRequest(), WhileAlive([this, before = _sale](const auto& answer) {
            if (answer.Failed() || !answer.Data().has_rollingsale()) return;
            // Ignore this answer if the player has taken an offer in the meantime: the sale has been updated since.
            if (_sale == before) SetRollingSales(answer.Data().rollingsale());
            // `_sale` can't be null here: it was either set just now or replaced during the
            // request.
            LoadLook();
        }));
}

void RollingSalesFeature::LoadLook() {
    // This refers into `_sale`, which may be replaced while the asset loads, so the callback
    // captures a copy.
    const std::string& name = _sale->asset().name();
    GetAssetBundlesService()->LoadAsset<RollingSaleAssetConfig>(
        name, WhileAlive([this, name](const Result<RollingSaleAssetConfig>& loaded) {
            if (loaded.Failed() || !loaded.SharedData())
                return Debugger::LogError("[Feature][RollingSales] RollingSaleAssetConfig failed to load", name);
            // Set the config first: Active() is false without it, and ShowPopup() reads the
            // popup's name from it.
            _config = loaded.SharedData();
            if (Active() && _config->ShowPopupAtTheBeginning && !std::exchange(_wasShownAtStart, true)) ShowPopup(true);
            RollingSaleAssetLoaded.Raise();
        }));
}

void RollingSalesFeature::SetRollingSales(const pellavo::RollingSale& sale) {
    // Make a new object for every update, because TryToFetchActiveSale() recognises an update by
    // the changed pointer.
    _sale = std::make_shared<const pellavo::RollingSale>(sale);
    if (!IsEmpty(sale)) FetchMissingPacks();
    RollingSaleUpdated.Raise();
    if (IsEmpty(sale)) RollingSalesAreEmpty.Raise();
}

void RollingSalesFeature::FetchMissingPacks() {
    pellavo::ShopPackFetchRequest request;
    for (const auto* const offers : {&_sale->availableoffers(), &_sale->extravisibleoffers()})
        for (const auto& offer : *offers)
            if (!offer.shoppack().empty() && !FindPack(offer.shoppack())) request.add_shoppacks(offer.shoppack());
    // If all packs are known, the update that SetRollingSales() raises is enough.
    if (request.shoppacks().empty()) return;
    GetSocketService()->Emit<pellavo::ShopPackFetchResponse>(request, WhileAlive([this](const auto& answer) {
        if (answer.Failed()) return;
        // Two requests can overlap and bring the same pack. Keep the first object, so that it
        // stays the one that FindPack() returns.
        for (const auto& pack : answer.Data().shoppacks())
            if (!FindPack(pack.hri())) _shopPacks[pack.hri()] = std::make_shared<ShopPackFetch>(pack);
        RollingSaleUpdated.Raise();
    }));
}

void RollingSalesFeature::ClaimFreeOffer(const std::string& offerId, RewardCallback onComplete) {
    pellavo::RollingSaleClaimFreeOfferRequest request;
    request.set_offerid(offerId);
    _claimed.insert(offerId);
    GetFeature<TradeFeature>()->Claim<pellavo::RollingSaleClaimFreeOfferResponse>(
        request, InAnyCase([this, offerId, onComplete = std::move(onComplete)](const auto& answer, const auto& reward) {
            // Take the mark off before the events below, so that their listeners no longer find
            // the offer in `_claimed`.
            _claimed.erase(offerId);
            // A reward alone isn't enough: the answer must also be without an error of the sale.
            const bool isHis = reward && answer.Data().error() == pellavo::ROLLING_SALE_ERROR_UNSPECIFIED;
            if (isHis) SetRollingSales(answer.Data().rollingsale());
            // Fetch the current state: the player may have taken the offer on another device.
            else TryToFetchActiveSale();
            // On success SetRollingSales() has already raised this event. After a refusal
            // listeners must hear that the mark is gone, even if the new fetch fails.
            if (!isHis) RollingSaleUpdated.Raise();
            onComplete(isHis ? reward : nullptr);
        }));
}

void RollingSalesFeature::ShowPopup(bool byItself) {
    // Needs a loaded config, which Active() guarantees.
    const auto popup = Create<RollingSalesPopupController>();
    popup->SetConfigAssetName(_config->PopupName);
    GetPopupService()->Show(
        popup, {.AllowedStates = {StateId::Lobby}, .CloseOnBlockerClick = false, .WaitsWhileBusy = byItself});
}

}  // namespace Engine
