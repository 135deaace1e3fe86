/*
 * Fills the cards of the shop's packs and shows what follows a purchase. Each view first lets its
 * base fill the common parts from the model, then adds its own contents.
 * CurrencyShopPackController connects the buy button, and a successful result goes to the virtual
 * GrantPurchase. An override that takes the reward out of the result prevents the parcel, so it
 * must deposit or collect the reward itself; if it leaves the reward there, the parcel delivers
 * it.
 */
#include "game/shop/view/shop_pack.h"

#include <chrono>

#include "framework/assets/asset_bundles_service.h"
#include "framework/texts/currency_utils.h"
#include "framework/ui/into_image.h"
#include "framework/ui/shown.h"
#include "framework/ui/sound_service.h"
#include "game/catalogue/chest.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/package.h"
#include "game/catalogue/shop_pack.h"
#include "game/chests/chest_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/inventory/items_aggregator.h"
#include "game/inventory/pending_reward.h"
#include "game/round/power_ups_feature.h"
#include "game/shop/view/shop_pack_views.h"
#include "game/shop/view/shop_tab_view.h"
#include "game/shop/view/shop_widgets.h"
#include "game/stamps/cashback_feature.h"
#include "game/stamps/stamp_card_feature.h"
#include "protocol/cmdDataShopGet.pb.h"
#include "protocol/cmdDataShopPurchaseConsume.pb.h"

namespace Engine {

// The controllers for power-ups and chests cast View() to the class that is paired with them here,
// so the pairs and the casts must change together.
REGISTER_SCREEN(CurrencyShopPackView, CurrencyShopPackController);
REGISTER_SCREEN(CurrencyBonusShopPackView, CurrencyBonusShopPackController);
REGISTER_SCREEN(BoosterShopPackView, BoosterShopPackController);
REGISTER_SCREEN(PowerupShopPackView, PowerupShopPackController);
REGISTER_SCREEN(ChestShopPackView, ChestShopPackController);

// Views

void BaseShopPackView::OnDataInjected() {
    const auto& shown = Data()->SegmentedShopPackMetaData->displayprops();
    _title->SetText(shown.name());
    // Both ribbons depend on the same value, so at most one of them is visible.
    SetShown(_ribbonPopular, shown.ribbon() == PackModel::RibbonTypePopular);
    SetShown(_ribbonBestValue, shown.ribbon() == PackModel::RibbonTypeBestValue);
    SetShown(_oldValue, shown.originalvalue() > 0);
    if (_oldValueText) _oldValueText->SetText(CurrencyUtils::FormatCurrencyDefault(shown.originalvalue(), 10'000));
    // Without a texture name, the card keeps the image of its template.
    if (Icon && !shown.texture().empty())
        GetAssetBundlesService()->LoadAsset<stage::Sprite>(shown.texture(), IntoImage(Icon));
}

void CurrencyShopPackView::OnDataInjected() {
    BaseShopPackView::OnDataInjected();
    GetService<InventoryBingoService>()->Display(CurrenciesOf(*Data()->Items), *PackageView);
    // Hidden first, because the group may only appear once the chest's icon has loaded. A card
    // without chests stays that way.
    if (_chestsGroup) _chestsGroup->Hide();
    if (_chestsGroup && Data()->ChestsInfo.Chest) ShowChests(Data()->ChestsInfo);
}

// Call only if the card has a chest group and the model has a chest, as neither is checked here.
void CurrencyShopPackView::ShowChests(const PackModel::Chests& chests) {
    SetShown(_oldChestValue, chests.Multiplier > 1);
    if (_oldChestValueText) _oldChestValueText->SetText(std::to_string(chests.Amount));
    // Rounds to the nearest whole number, and halves to the even one by default: 5 chests at 1.5
    // are 7.5 and show 8, but 3 at 1.5 are 4.5 and show 4.
    _chestsAmountText->SetText(std::to_string(std::lrint(static_cast<float>(chests.Amount) * chests.Multiplier)));
    GetFeature<ChestFeature>()->LoadChestIcon(
        *chests.Chest, [self = stage::Ref<CurrencyShopPackView>(this)](const Result<stage::Sprite>& icon) {
            // The card may have been closed while the icon was loading. If there is no icon, the
            // group stays hidden.
            if (!self || !icon.HasData()) return;
            self->_chestIcon->SetSprite(icon.SharedData());
            self->_chestsGroup->Show();
        });
}

void CurrencyBonusShopPackView::OnDataInjected() {
    CurrencyShopPackView::OnDataInjected();
    if (const pellavo::Items* const bonus = Data()->TryGetBonusPackage())
        GetService<InventoryBingoService>()->Display(*bonus, *_bonusItems);
    // The layout depends only on the chest, whether or not there is a bonus package.
    SetState(static_cast<int>(Data()->ChestsInfo.Chest ? SeparatorState::Chest : SeparatorState::NoChest));
}

// Shows the duration in hours or days if it is a whole number of hours: 120 minutes are "2 hours", but 90 minutes stay
// "90 minutes". From one day on, the remaining hours are left out: 30 hours are "1 day".
void BoosterShopPackView::OnDataInjected() {
    BaseShopPackView::OnDataInjected();
    const auto& boosters = Data()->ShopPack->Package->Items.container().timedboosters().data();
    // Only the first booster sets the duration. An empty list counts as 0 minutes and ends up in
    // the last branch, as "0" with the plural unit for hours.
    const std::int64_t minutes = boosters.empty() ? 0 : boosters[0].amount();
    const std::int64_t hours = minutes / 60, days = hours / 24;
    const auto show = [&](std::int64_t value, const std::string& unit) {
        _value->SetText(std::to_string(value));
        _valueTypeHoursMinutes->SetText(unit);
    };
    // The test for whole hours comes first, so 1470 minutes (24.5 hours) stay in minutes although
    // they exceed a day, while 1440 become 1 day.
    if (minutes % 60 != 0) show(minutes, _minutes);
    else if (days > 0) show(days, days == 1 ? _day : _days);
    else show(hours, hours == 1 ? _hour : _hours);
}

void PowerupShopPackView::OnDataInjected() {
    BaseShopPackView::OnDataInjected();
    const pellavo::Items& goods = Data()->ShopPack->Package->Items;
    // Copies just the power-up ranks, so other goods in the package don't appear among the icons.
    pellavo::Items ranks;
    *ranks.mutable_container()->mutable_artifacts()->mutable_powerupranks() =
        ItemsAggregator::Aggregate(goods).container().artifacts().powerupranks();
    GetService<InventoryBingoService>()->Display(ranks, *PackageView);
    const auto showRank = [&](const char* rank, const stage::Ref<stage::Object>& group, const auto& amount) {
        // Adds up all entries of the rank: entries of 3 and 2 give 5. A rank that isn't in the
        // pack has the sum 0, and its group is hidden.
        std::int64_t sum = 0;
        for (const auto& item : goods.container().artifacts().powerupranks().data())
            if (item.id() == rank) sum += item.amount();
        group->SetActive(sum > 0);
        amount->SetText(_countPrefix + std::to_string(sum));
        // Hide the amounts of single ranks if there is only one rank: the total is the same.
        amount->GetObject().SetActive(goods.container().artifacts().powerupranks().data_size() > 1);
    };
    showRank("1", _basicRarityGroup, _basicAmount);
    showRank("2", _advancedRarityGroup, _advancedAmount);
    showRank("3", _uniqueRarityGroup, _uniqueAmount);
}

void ChestShopPackView::OnDataInjected() {
    BaseShopPackView::OnDataInjected();
    GetService<InventoryBingoService>()->Display(*Data()->Items, *PackageView);
}

// Controllers

void CurrencyShopPackController::OnViewLoaded() {
    const auto& button = View()->PurchaseButton();
    button->GetObject().SetName("Buy " + Data()->ShopPack->Hri());
    // Passing the model along makes the button use the server's loyalty points, and send the shop
    // id and signature with the purchase.
    button->InjectShopPack(*Data()->ShopPack, SharedData());
    Keep(button->OnPurchaseCompleted.Subscribe([this](PurchaseResult& result) {
        if (result.Success()) GrantPurchase(result);
    }));
}

void CurrencyShopPackController::GrantPurchase(PurchaseResult& result) {
    // Leaves the reward in the result, so the parcel hands it over. Only the picture of this card
    // is passed on, if it has one.
    if (View()->Icon) result.Picture = View()->Icon->GetSprite();
}

namespace {

// Switches to the widget that the items are about to fly to. The tab's widgets take turns, so another one may be
// visible.
void BringForward(const ViewControllerBase& inventory, const ViewBase& card) {
    // Does nothing if the card isn't inside a tab or the inventory has no view.
    auto* const tab = card.GetObject().FindInParents<ShopTabView>();
    if (tab && inventory.GetView()) tab->BringForward(inventory.GetView()->GetObject());
}

}  // namespace

void BoosterShopPackController::GrantPurchase(PurchaseResult& result) {
    constexpr int Flights = 10;
    constexpr float SecondsBetween = 0.1f, SecondsToLand = 0.9f;
    // Deposited before any animation, so the player owns the boosters even if the widget is gone.
    result.TakeReward()->Deposit();
    GetSoundService()->LoadAndPlaySound("sfx_purchaseBoosts");
    GetFeature<StampCardFeature>()->OpenScheduledStampPopup();
    const auto widget = BoostersInventory.lock();
    if (widget) BringForward(*widget, *View());
    // The number of flights is fixed and doesn't depend on the amount bought. They start 0.1
    // seconds apart, at 0 to 0.9 seconds.
    for (int flight = 0; widget && flight < Flights; ++flight)
        widget->AnimatePurchase(View()->PurchaseButton()->GetTransform().Position(), View()->Icon->GetSprite(),
            SecondsBetween * static_cast<float>(flight));
    // Don't use WhileAlive: the shop may replace its packs before the boosters land.
    GetTimerService()->StartTimer(SecondsToLand, stage::InAnyCase([widget] {
        // The timer shares ownership of the widget, so it lives until the count is updated. The
        // pointer is null if the widget was already gone at the purchase.
        if (widget) widget->UpdateBoostersCount();
    }),
        TimeMode::RealTime);
    GetSoundService()->LoadAndPlaySound("sfx_cling", SecondsToLand);
    GetFeature<CashbackFeature>()->SetCustomMode();
}

void PowerupShopPackController::GrantPurchase(PurchaseResult& result) {
    // Shares the delivery, because the animation may run long after the result is gone. It is
    // skipped if the card no longer exists.
    const std::function<void()> animate =
        WhileAlive([this, delivery = result.SharedData()] { AnimatePowerupsGrant(delivery->receiveditems()); });
    // For real money the reward stays in the result, and the power-ups hop into the bag once the
    // parcel is unpacked. Otherwise there is no parcel, so deposit and animate at once.
    if (Data()->ShopPack->IsRealMoney()) {
        result.Picture = View()->Icon->GetSprite();
        result.OnUnpacked = animate;
    } else {
        result.TakeReward()->Deposit();
        animate();
    }
}

// Takes the items that were delivered, not the contents of the pack: the pack lists ranks, the
// delivery lists the actual power-ups.
void PowerupShopPackController::AnimatePowerupsGrant(const pellavo::Items& items) {
    GetSoundService()->LoadAndPlaySound("sfx_powerupPurchase");
    const auto widget = PowerupsInventory.lock();
    if (!widget) return;
    BringForward(*widget, *View());
    const auto& card = static_cast<const PowerupShopPackView&>(*View());
    float delay = 0;
    // Every unit flies on its own, and the delay runs on from one item to the next. At an interval
    // of 0.1 seconds, 2 units of one kind and 3 of another start at 0, 0.1, 0.2, 0.3 and 0.4.
    for (const auto& item : items.container().artifacts().powerups().data())
        for (std::int64_t unit = 0; unit < item.amount(); ++unit, delay += card.PurchaseAnimationInterval)
            widget->AnimatePurchase(
                PowerUpTypeUtils::FromId(item.id()), card.PackageView->GetTransform().Position(), delay);
}

std::string ChestShopPackController::ConfigAssetName() const {
    // Only the first chest counts. An asset called "Gold" gives "ShopPackChest_Gold"; a pack
    // without chests, or with an unknown one, gives an empty name.
    const auto& chests = Data()->Items->container().artifacts().chests().data();
    const GameContentChest* const chest =
        chests.empty() ? nullptr : GetFeature<GameContentFeature>()->TryGetChestByHri(chests[0].id());
    return chest ? DefaultAssetName() + "_" + chest->Asset : std::string();
}

void ChestShopPackController::GrantPurchase(PurchaseResult& result) {
    const auto& card = static_cast<const ChestShopPackView&>(*View());
    const auto reward = result.TakeReward();
    // The reward first takes the place of the pack's contents on the card, and is collected from
    // there once it is visible. The callback holds the reward, so it outlives the result.
    reward->ShowIn(*card.PackageView, WhileAlive([this, reward](const Result<>&) {
        reward->Collect(*this, [this] {
            // The items have flown off: show the contents of the pack again.
            GetService<InventoryBingoService>()->Display(
                *Data()->Items, *static_cast<const ChestShopPackView&>(*View()).PackageView);
        });
    }));
}

}  // namespace Engine
