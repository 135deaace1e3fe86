/*
 * Keeps the shops that the server offers, opens them, and leads a purchase from the button to the
 * parcel. An answer to RequestShopUpdate goes through OnShops, which replaces the stored models,
 * names the packs and sets a timer for the next request; changes of level, tier or cashback ask
 * anew as well. Buy lets the player choose between vouchers and money where both can pay, leaves
 * the payment to PaymentsService, and passes a success to HandOver. Purchases that arrive late or
 * from another day skip Buy and go to ConsumeInBreak.
 */
#include "game/shop/shop_feature.h"

#include "framework/core/ab_testing_service.h"
#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "framework/platform/partners/store_module.h"
#include "framework/states/fsm.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/view_context.h"
#include "game/cars/garage_feature.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/game_content_model.h"
#include "game/catalogue/shop_pack.h"
#include "game/guide/tooltip_feature.h"
#include "game/inventory/currency_features.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/loyalty/loyalty_feature.h"
#include "game/mail/inbox_feature.h"
#include "game/payments/payments_service.h"
#include "game/payments/shop_model.h"
#include "game/player/level_tier_feature.h"
#include "game/player/user_level_feature.h"
#include "game/session/bingo_actions.h"
#include "game/session/bingo_analytics.h"
#include "game/session/generic_info_popup.h"
#include "game/session/server_time_service.h"
#include "game/session/state_ids.h"
#include "game/shop/purchase_consume_feature.h"
#include "game/shop/view/shop_popup.h"
#include "game/shop/view/voucher_popup.h"
#include "game/stamps/cashback_feature.h"
#include "protocol/cmdCashbackModifierGet.pb.h"
#include "protocol/cmdDataShopGet.pb.h"
#include "protocol/cmdDataShopPurchaseConsume.pb.h"
#include "stage/scene/component.h"

namespace Engine {

void ShopFeature::Initialize() {
    const auto actions = GetService<IActionService>();
    actions->BindAction(BingoActions::ShowDefaultStore,
        [this](int tab, ResultCallback done) { ShowShopPopup(static_cast<ShopType>(tab), done); });
    actions->BindAction(
        BingoActions::GoToShop, [this](std::string key, ResultCallback done) { ShowShopPopupActionButton(key, done); });
    const auto payments = GetService<PaymentsService>();
    Keep(payments->OnOutOfMoney.Subscribe([this](ShopType type) { HandleOutOfMoney(type); }));
    Keep(payments->OnPurchaseCompleted.Subscribe([this](const PurchaseResult& purchase) {
        GetFeature<LoyaltyFeature>()->CountPurchase(purchase.Data());
        // Ignore answers to requests that were sent before this purchase: they don't include the cashback stamp that
        // the purchase has earned.
        _requestTracker.NoteChange();
        FetchCashbackModifier();
    }));
    // Fetch the shop when a change jar (a cashback offer) ends: the next one may have begun already, and the answer
    // contains it.
    Keep(GetFeature<CashbackFeature>()->OnDeactivateFeature.Subscribe([this] { RequestShopUpdate(); }));
    Keep(payments->OnNotForSale.Subscribe([this] { RequestShopUpdate(); }));
    Keep(payments->OnLateDelivery.Subscribe([this](const PurchaseResult& result) { ConsumePurchase(result); }));
    const auto inbox = GetFeature<InboxFeature>();
    // Letters can carry sales too, and HasSale counts them, so news from the inbox can change a
    // ribbon although no shop was fetched.
    Keep(inbox->OnIntroFetched.Subscribe([this] { RefreshSaleRibbons(); }));
    Keep(inbox->OnSalesUpdated.Subscribe([this] { RefreshSaleRibbons(); }));
    Keep(GetFeature<LevelTierFeature>()->OnLevelTierChanged.Subscribe(
        [this](const LevelTierModel&, const LevelTierModel*) { RequestShopUpdate(); }));
    Keep(GetFeature<LoyaltyFeature>()->OnTierReached.Subscribe([this] { RequestShopUpdate(); }));
    // Fetch the shop at each new level, which may open the car shop and the change jar, and add loyalty points to the
    // packs.
    Keep(GetFeature<UserLevelFeature>()->OnUserLevelChanged.Subscribe([this](int) { RequestShopUpdate(); }));
}

void ShopFeature::OnDispose() {
    // There is no timer until an answer has named a time for the next update.
    if (_nextUpdate) _nextUpdate->StopTimer();
}

// Offers

void ShopFeature::RequestShopUpdate(ResultCallback onComplete) {
    _requestTracker.Fetch<pellavo::ShopGetResponse>(
        *this, pellavo::ShopGetRequest(),
        [this](const auto& answer) {
            // Store the shops before raising the events, so that listeners who ask for a model get
            // the new one.
            OnShops(answer.Data());
            OnShopsUpdated.Raise();
            OnSalesUpdated.Raise();
        },
        GetService<BingoAnalyticsService>()->Track(EventName::get_shops, std::move(onComplete)));
}

// Takes over one answer. The steps build on each other: OnShopPreUpdated is raised while the old
// models are still in place, and the bundles are named after the shops have been read.
void ShopFeature::OnShops(const pellavo::ShopGetResponse& answer) {
    OnShopPreUpdated.Raise();
    _configPopupAssetName = answer.assetname();
    // The reader lives no longer than this method, so OnOfferReceived is raised for its offers
    // before OnShopsUpdated tells that all is in place.
    const ShopReader reader(*GetFeature<GameContentFeature>(),
        [this](auto& offer, const GameContentShopPack& pack) { OnOfferReceived.Raise(offer, pack); });
    const auto read = [&](ShopType type, bool isThere, const pellavo::ShopGetResponse::Shop& shop) {
        // A shop that the answer leaves out keeps its earlier model. If coins come without gems,
        // the coins are replaced and the gems stay as they were.
        if (isThere) _shops[type] = reader.Read(shop);
    };
    read(ShopType::Coins, answer.has_coins(), answer.coins());
    read(ShopType::BingoCredits, answer.has_bingocredits(), answer.bingocredits());
    read(ShopType::Powerups, answer.has_powerups(), answer.powerups());
    read(ShopType::Gems, answer.has_gems(), answer.gems());
    read(ShopType::Boosters, answer.has_boosters(), answer.boosters());
    read(ShopType::Chests, answer.has_chests(), answer.chests());
    // Needs the shops read above. Garage shops are not in _shops, so a pack that is sold just
    // there keeps its own name.
    NameBundles();

    std::vector<CarShopCategoryData> garage;
    for (const auto& category : answer.garage())
        garage.push_back({category.categoryname(), reader.Read(category.shop())});
    // Called for an empty list too, so an answer without categories is passed on as such.
    GetFeature<GarageFeature>()->InitCategories(std::move(garage));
    const auto cashback = GetFeature<CashbackFeature>();
    // While the cashback is set up, what the answer says of it is passed over.
    if (answer.has_cashback() && !cashback->Initialized()) cashback->InitData(answer.cashback());
    // Without a time in the answer, a timer that is already running stays.
    if (answer.nextupdatetimestamp() > 0) ScheduleUpdate(answer.nextupdatetimestamp());
}

// Receipts and analytics name a pack after the shop that sells it.
void ShopFeature::NameBundles() const {
    // Start with the plain name for each pack, so that one that has left its shop doesn't keep
    // that shop's name. The second loop then overwrites those on sale: a shop named "Coins" with a
    // pack shown as "Big" gives "Coins Big". A pack in two shops gets the name from the one
    // visited last.
    for (const auto& [id, pack] : GetFeature<GameContentFeature>()->GetGameContentModel().ShopPacks)
        pack->SetBundleName(pack->Name);
    for (const auto& [type, shop] : _shops)
        for (const auto& pack : shop->Packs)
            pack->ShopPack->SetBundleName(shop->Name + " " + pack->SegmentedShopPackMetaData->displayprops().name());
}

void ShopFeature::ScheduleUpdate(std::int64_t nextUpdateTimestamp) {
    // Stop the old timer first, so that no two updates are pending at once.
    if (_nextUpdate) _nextUpdate->StopTimer();
    // Ask a little later than the server says, even if that time has only just passed: the clock here may be ahead of
    // the server's, and an early answer would contain the old offers again.
    const auto left = std::chrono::ceil<std::chrono::milliseconds>(
        GetService<ServerTimeService>()->TimeLeft(nextUpdateTimestamp) + ServerTimeService::LargestLead);
    // The time passed longer ago than the allowance covers. Asking at once could go round in
    // circles if the next answer named a past time again. If the allowance were 5 seconds, a time
    // that passed 2 seconds ago would still get a timer of 3 seconds.
    if (left.count() <= 0) return;
    _nextUpdate =
        GetTimerService()->StartTimerMs(left.count(), WhileAlive([this] { RequestShopUpdate(); }), TimeMode::RealTime);
}

std::shared_ptr<const ShopModel> ShopFeature::TryGetShopModel(ShopType type) const {
    const auto* const shop = _shops.Find(type);
    return shop ? *shop : nullptr;
}

// Gives the shop's letters that still hold something of the wanted kind. Without a model there is
// no shop id to look for, so the list is empty.
std::vector<std::shared_ptr<MailMessage>> ShopFeature::GetShopInboxMessages(
    ShopType type, bool includeSales, bool includeFreeClaims) const {
    const auto shop = TryGetShopModel(type);
    if (!shop) return {};
    auto messages = GetFeature<InboxFeature>()->GetShopMessages(shop->Id);
    const auto time = GetService<ServerTimeService>();
    // This thins out a copy of the list; the inbox keeps its letters. A letter goes when it has no
    // context, has run out, or has no entry of a wanted kind.
    std::erase_if(messages, [&](const auto& message) {
        const auto context = message->Context();
        return !context || time->TimeLeft(message->expiresAt) <= stage::Ticks::zero() ||
               std::ranges::none_of(context->Context(), [&](const auto& entry) {
                   const auto action = stage::ParseEnum<ContextAction>(entry.second.Type);
                   // Any known action other than purchase counts as a free claim, and a type that
                   // can't be parsed counts as nothing. With sales alone wanted, a letter with a
                   // purchase and a claim stays, one with just a claim goes.
                   return action && (*action == ContextAction::purchase ? includeSales : includeFreeClaims);
               });
    });
    return messages;
}

// True while a sale of the shop itself is running, or while a letter offers one. For a shop that
// was never received, both halves come to nothing.
bool ShopFeature::HasSale(ShopType type) const {
    const auto shop = TryGetShopModel(type);
    const auto time = GetService<ServerTimeService>();
    return (shop && std::ranges::any_of(shop->Sales, [&](const auto& sale) {
        return time->IsTimeSpanCurrentlyActive(sale->timerange().startsat(), sale->timerange().endsat());
    })) || !GetShopInboxMessages(type, true, false).empty();
}

bool ShopFeature::HasFreeClaim(ShopType type) const { return !GetShopInboxMessages(type, false, true).empty(); }

std::string ShopFeature::GetPrice(const std::string& shopPackHri) const {
    if (const auto* const pack = GetFeature<GameContentFeature>()->TryGetShopPackByHri(shopPackHri))
        return "$" + pack->Price();
    Debugger::Log("Could not find Shop Pack: " + shopPackHri);
    return {};
}

// Null has two meanings: the pack is unknown, which is logged, or it costs real money and so has
// no price in items.
const pellavo::Items* ShopFeature::GetShopPackPriceItems(const std::string& shopPackHri) const {
    const auto* const pack = GetFeature<GameContentFeature>()->TryGetShopPackByHri(shopPackHri);
    if (!pack) Debugger::Log("Could not find Shop Pack: " + shopPackHri);
    return pack && !pack->IsRealMoney() ? &pack->PriceItems() : nullptr;
}

// Tells the platform's store which products the catalogue sells for real money. Packs without a
// price point for this provider are logged and left out, and Init runs even if none remain.
void ShopFeature::AddProductInfo() {
    const auto payments = GetService<PaymentsService>();
    if (!payments->IsProductInfoRequired()) return;
    const PurchaseProvider provider = payments->GetPayProvider();
    std::vector<ProductInfo> products;
    for (const auto& [id, pack] : GetFeature<GameContentFeature>()->GetGameContentModel().ShopPacks) {
        if (!pack->IsRealMoney()) continue;
        const std::string& product = pack->GetPricePointForProvider(provider);
        if (!product.empty()) products.push_back({.ProductKey = product, .IsConsumable = true});
        else
            Debugger::Log("[Feature][Shop] Price point is null",
                "shopPack hri: " + pack->Hri() + ", provider: " + stage::EnumName(provider));
    }
    payments->Init(std::move(products));
}

// Opening the shop, and buying

void ShopFeature::ShowShopPopup(ShopType type, const ResultCallback& onComplete) {
    const auto popup = Create<ShopPopupController>();
    // Without a model for the wanted shop, open at the credits.
    popup->Init(TryGetShopModel(type) ? type : ShopType::BingoCredits);
    GetPopupService()->Show(popup, PopupDisplayMode::OnTopShowPrevious, onComplete);
}

// Finds the shop whose word occurs anywhere in the key. The table's order decides when several do:
// "chest_coins" gives Coins, because "coins" stands before "chest". The comparison heeds upper and
// lower case, and a key without a known word leads to the credits.
ShopType ShopFeature::ShopByKey(std::string_view key) {
    static constexpr std::pair<std::string_view, ShopType> Words[] = {{"bc", ShopType::BingoCredits},
        {"credits", ShopType::BingoCredits}, {"coins", ShopType::Coins}, {"pu", ShopType::Powerups},
        {"powerups", ShopType::Powerups}, {"power-ups", ShopType::Powerups}, {"boosters", ShopType::Boosters},
        {"tb", ShopType::Boosters}, {"chest", ShopType::Chests}};
    for (const auto& [word, type] : Words)
        if (key.find(word) != std::string_view::npos) return type;
    return ShopType::BingoCredits;
}

void ShopFeature::ShowShopPopupActionButton(const std::string& key, const ResultCallback& onComplete) {
    // The shop opens when the current popup has closed. The key is turned into a type now, so the
    // string need not last until then.
    GetPopupService()->CloseCurrent(PopupCloseCommand::Close,
        WhileAlive([this, type = ShopByKey(key), onComplete](const Result<>&) { ShowShopPopup(type, onComplete); }));
}

bool ShopFeature::CanVouchersPay(const IShopPack& pack) const {
    // The cast gives null when no voucher feature is registered for the item type, and then
    // vouchers can't pay.
    const auto vouchers = std::dynamic_pointer_cast<VoucherFeature>(
        GetService<InventoryBingoService>()->GetItemFeature(ItemType::Voucher));
    return vouchers && vouchers->IsUsable(pack.IsRealMoney(), pack.PriceInCents());
}

// Buys the pack and brings the parcel. onPurchase runs after failures too; the parcel follows a
// success, unless the screen has said that it unpacks later.
void ShopFeature::Buy(const IShopPack& pack, stage::Ref<stage::Component> screen,
    std::function<void(PurchaseResult& result)> onPurchase, PurchasePlace place) {
    // Note the screen before the lambda below moves it away.
    _lastSellingScreen = screen;
    const auto onEnded = [this, self = shared_from_this(), screen = std::move(screen),
                             onPurchase = std::move(onPurchase)](PurchaseResult result) {
        // Hold back popups that are waiting to open. If `onPurchase` closes the screen, they would otherwise open
        // before the parcel.
        const auto block = GetPopupService()->Block();
        // The screen goes first and gets the result to change: it may take the reward or set
        // IsUnpackedLater, and the next line acts on both.
        onPurchase(result);
        if (result.Success() && !result.IsUnpackedLater) HandOver(result, static_cast<bool>(screen));
    };
    const auto pay = [payments = GetService<PaymentsService>(), &pack, onEnded, place = std::move(place)](
                         bool isVoucher) {
        if (isVoucher) payments->VoucherPurchase(pack, onEnded, place);
        else payments->Purchase(pack, onEnded, place);
    };
    // Without usable vouchers there is nothing to choose, so go straight to the payment with
    // money.
    if (!CanVouchersPay(pack)) return pay(false);
    const auto popup = Create<VoucherPopupController>();
    // The first function pays with vouchers, the second with money. Each holds its own copy of
    // what it needs, since Buy has returned by the time the player chooses.
    popup->Init(pack.PriceInCents(), std::bind_front(pay, true), std::bind_front(pay, false));
    GetPopupService()->Show(popup, PopupDisplayMode::OnTopShowPrevious);
}

// Shows a parcel if the selling screen or the shop is still open, or if the player is in the lobby. Otherwise, for
// example in a room, the player gets the items without a parcel.
void ShopFeature::HandOver(const PurchaseResult& result, bool isScreenOpen) const {
    const auto parcels = GetFeature<PurchaseConsumeFeature>();
    // A result without a reward goes this way too: Consume then shows no parcel, just the loyalty
    // status.
    if (isScreenOpen || !result.Reward() || IsShopPopupOpen()) return parcels->Consume(result);
    // Outside the lobby no parcel is made that could call OnUnpacked when it is claimed, so call
    // it here.
    if (GetService<ClientFSM>()->CurrentState()->Is(StateId::Lobby)) parcels->ConsumeInBreak(result);
    else if (result.OnUnpacked) result.OnUnpacked();
}

void ShopFeature::HandleOutOfMoney(ShopType type) {
    // A handler that has been set takes over completely: neither the shop nor the message below
    // appears.
    if (OutOfMoneyErrorHandler) return OutOfMoneyErrorHandler(type);
    // Open the shop at the credits, even if the player has run out of something else: credits buy most things.
    if (TryGetShopModel(type)) return ShowShopPopup(ShopType::BingoCredits);
    // The shop for the missing currency hasn't been received, so a message must do.
    const auto popup = Create<GenericInfoPopupController>();
    popup->Init("OutOfMoneyErrorPopup");
    popup->SetupFailedPopup(
        "Purchase status", "The product couldn't be bought since you don't have enough currency", "Ok", false);
    GetPopupService()->Show(popup, PopupDisplayMode::OnTopShowPrevious);
}

// After a purchase

void ShopFeature::TryToRestorePurchasing() {
    const auto payments = GetService<PaymentsService>();
    // When the store reports another restored purchase, deliver it immediately. Don't wait until the player is back in
    // the lobby, because they may need the items in the current room.
    if (!std::exchange(_isRestoring, true))
        Keep(payments->OnPurchaseRestored.Subscribe([this] { TryToRestorePurchasing(); }));
    // The callback runs for each purchase, and those that failed are dropped without a message.
    payments->RestoreAll(WhileAlive([this](const PurchaseResult& result) {
        if (result.Success()) GetFeature<PurchaseConsumeFeature>()->ConsumeInBreak(result);
    }));
}

// For a delivery that nobody waited for. PaymentsService first does what is left to do after any
// purchase, then the parcel is shown. The pack is null if the catalogue doesn't know its id.
void ShopFeature::ConsumePurchase(const PurchaseResult& result) const {
    const auto* const pack = GetFeature<GameContentFeature>()->TryGetShopPackById(result.Data().shoppackid());
    GetService<PaymentsService>()->Consume(result, pack);
    GetFeature<PurchaseConsumeFeature>()->ConsumeInBreak(result);
}

void ShopFeature::FetchCashbackModifier() {
    if (!GetService<ABTestingService>()->FlagEnabled("webapp_cashback"))
        Debugger::Log("[Feature][Shop][Cashback] feature flag turned off");
    _cashbackQuestions.Fetch<pellavo::CashbackModifierGetResponse>(
        *this, pellavo::CashbackModifierGetRequest(), [this](const auto& answer) {
            // Store the answer before raising the event, so that listeners find the new modifier.
            // Sharing the data keeps it after the answer itself is gone.
            _cashbackModifier = answer.SharedData();
            OnCashBackUpdated.Raise();
        });
}

void ShopFeature::ShowScrollTooltip() {
    // The lobby is tested first, so a call from elsewhere doesn't use up the one time that the
    // tooltip is shown.
    if (!GetService<ClientFSM>()->CurrentState()->Is(StateId::Lobby) || std::exchange(_isScrollTooltipShown, true))
        return;
    GetFeature<TooltipFeature>()->ShowTooltip(
        {.TooltipId = "newlobby_shop2", .Priority = 1, .StateRestriction = true, .GameState = StateId::Lobby});
}

// Reports that a shop was opened, or nothing if its model was never received.
void ShopFeature::EmitAnalytics(ShopType type) const {
    const auto shop = TryGetShopModel(type);
    if (!shop) return;
    AnalyticsFields fields{{"shop_hri", shop->Hri}, {"shop_id", shop->Id}, {"shop_segment_id", shop->SegmentId},
        {"shop_signature", shop->Signature}};
    // Just the first sale is named, and without a sale the field is left out.
    if (!shop->Sales.empty()) fields.emplace("shop_sale_id", shop->Sales.front()->id());
    GetService<BingoAnalyticsService>()->Emit(EventName::shop_opened, EventCategory::completed, std::move(fields));
}

}  // namespace Engine
