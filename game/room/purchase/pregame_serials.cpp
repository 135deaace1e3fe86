/*
 * Sells units of one product one by one, each at the next price in a list. ShowOffer sets the
 * button, price and check mark from the number bought so far and the limits. Buy disables the
 * button and sends the request. When OnSerialBought hears of success, it lets an icon fly to the
 * unit's place and calls ShowOffer again after the flight, which closes the loop. Changes in the
 * player's balance only recolour the price, and the end of the sale sets _isSaleOver, which keeps
 * the button disabled from then on.
 */
#include "game/room/purchase/pregame_serials.h"

#include "framework/assets/asset_bundles_service.h"
#include "framework/logs/debugger.h"
#include "framework/ui/shown.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/room/effects/bonus_effect_config.h"
#include "game/room/purchase/pregame_parts.h"
#include "game/round/pregame_shop_feature.h"
#include "game/round/room_feature.h"
#include "protocol/cmdDataPurchaseCards.pb.h"
#include "stage/motion/tween.h"
#include "stage/screen/image.h"

namespace Engine {

class PregameShopSerialsView final : public BaseView<> {
public:
    stage::Ref<PregamePriceView> _price;
    stage::Ref<stage::Text> _productName;
    stage::Ref<ExtendedButton> _buyButton;
    // A bought unit flies from here to its icon in SerialIcons.
    stage::Ref<stage::Image> _buyIcon;
    // One icon for each unit, dark until the unit is bought.
    std::vector<stage::Ref<stage::Image>> SerialIcons;
    stage::Ref<stage::Object> _checkMark;
    // How many units players can buy, depending on how many bingo cards they have. Entry 4 is for players with four
    // cards.
    std::vector<int> SerialProductsPerCardsNumber;
    stage::Color _dimmedColor{0.2f, 0.1f, 0.35f, 1};
    stage::WiredEvent<> _onBought;

    STAGE_DESCRIBE(PregameShopSerialsView, (BaseView<>), SerialProductsPerCardsNumber, _price, _productName, _buyButton,
        _buyIcon, SerialIcons, _checkMark, _dimmedColor, _onBought)
};
REGISTER_SCREEN(PregameShopSerialsView, PregameShopSerialsController);

namespace {

// Used both for the flight and for the wait before the next offer. If the wait became shorter than
// the flight, the next unit could be bought while the last one was still in the air.
constexpr float FlightSeconds = 0.35f;
constexpr stage::Color Bought{1, 1, 1, 1};

}  // namespace

bool PregameShopSerialsController::ShowIn(stage::Object& parent, const stage::Template& look) {
    auto* const view = look.Instantiate(&parent).Find<PregameShopSerialsView>();
    if (view) Initialize(*view);
    return view != nullptr;
}

void PregameShopSerialsController::OnViewLoaded() {
    // Without a shop, nothing is subscribed and the rest isn't set up, because LoadProduct and
    // CurrentPrice dereference the shop's data.
    if (!GetFeature<PregameShopFeature>()->IsShop()) return;
    const auto shop = GetFeature<PregameShopFeature>();
    Keep(shop->OnSerialBought.Subscribe([this](const PregameShopData&) { OnSerialBought(); }));
    Keep(View()->_buyButton->OnClick.Subscribe([this] { Buy(); }));
    // Check again whether the player can pay when their coins or credits change, for example after a visit to the shop.
    Keep(GetService<InventoryBingoService>()->Subscribe(
        CurrencyOf(shop->IsPriceGold()), [this](const IItemAmountFeature&) { ShowWhetherAffordable(); }));
    // Units start dark here, and FlyTo brightens them one at a time.
    for (const auto& icon : View()->SerialIcons)
        if (icon) icon->SetColor(View()->_dimmedColor);
    _sale = WhenSaleEnds(*GetFeature<RoomFeature>(), [this] {
        // Disabling the button isn't enough: a flight that is still under way ends in ShowOffer,
        // which would enable it again without this flag.
        _isSaleOver = true;
        View()->_buyButton->SetInteractable(false);
    });
    LoadProduct();
    // Doesn't wait for the asset, so the price and the button can appear before the product's name
    // and icon.
    ShowOffer();
}

// Only the name and icons depend on the asset. If its name is empty, or it doesn't exist or fails
// to load, they keep what the template contains, and units can still be sold.
void PregameShopSerialsController::LoadProduct() {
    const std::string& name = GetFeature<PregameShopFeature>()->Data()->PregameShop->assetname();
    if (name.empty()) return Debugger::Log("[Controller][PregameShop] Asset name of pre game product is not set");
    const auto assets = GetAssetBundlesService();
    if (!assets->AssetExists(name)) return;
    assets->LoadAsset<BonusEffectConfig>(name, WhileAlive([this](const auto& loaded) {
        if (loaded.Failed()) return;
        // The shared pointer keeps the config alive as long as this controller holds it.
        _product = loaded.SharedData();
        if (View()->_productName) View()->_productName->SetText(_product->ProductName);
        for (const auto& icon : View()->SerialIcons)
            if (icon) icon->SetSprite(_product->ProductIcon);
        if (View()->_buyIcon) View()->_buyIcon->SetSprite(_product->ProductIcon);
    }));
}

// The number of units bought is also the index of the next price. With prices 10, 20 and 30, one
// bought unit gives 20. After three the list is used up, and the result is 0 instead of a read
// past the end.
int PregameShopSerialsController::CurrentPrice() const {
    const PregameShopData& data = *GetFeature<PregameShopFeature>()->Data();
    const auto& prices = data.PregameShop->priceamounts();
    return data.SerialsBought < prices.size() ? prices[data.SerialsBought] : 0;
}

// Three limits apply together: the shop's maxpicks, the length of the price list, and the entry
// for the player's number of cards. With limits 0, 1, 2, 3, 4 and three cards, the entry is 3, so
// a fourth unit is refused even if maxpicks is 5. A number of cards without an entry allows no
// purchase.
bool PregameShopSerialsController::CanBuyMore() const {
    const PregameShopData& data = *GetFeature<PregameShopFeature>()->Data();
    const auto cards = static_cast<std::size_t>(GetFeature<RoomFeature>()->Data()->SelectedCardsNumber);
    const auto& limits = View()->SerialProductsPerCardsNumber;
    return data.SerialsBought < data.PregameShop->maxpicks() &&
           data.SerialsBought < data.PregameShop->priceamounts_size() && cards < limits.size() &&
           data.SerialsBought < limits[cards];
}

void PregameShopSerialsController::ShowOffer() {
    const auto shop = GetFeature<PregameShopFeature>();
    // Do nothing if the player has left the room.
    if (!shop->IsShop()) return;
    const bool canBuy = CanBuyMore();
    View()->_buyButton->GetObject().SetActive(canBuy);
    // The sale's end is checked separately from CanBuyMore: the button then stays visible but
    // disabled, and the check mark doesn't appear.
    View()->_buyButton->SetInteractable(canBuy && !_isSaleOver);
    SetShown(View()->_checkMark, !canBuy);
    if (!View()->_price) return;
    // When nothing more can be bought, the last price stays as it is, because CurrentPrice may be
    // 0 by then.
    if (canBuy) View()->_price->SetPrice(CurrentPrice(), shop->IsPriceGold());
    ShowWhetherAffordable();
}

// Also called when the balance changes, which can happen after the player has left the room. The
// check for a shop must therefore come before CurrentPrice.
void PregameShopSerialsController::ShowWhetherAffordable() {
    const auto shop = GetFeature<PregameShopFeature>();
    if (!shop->IsShop() || !View()->_price) return;
    View()->_price->SetAffordable(GetFeature<TradeFeature>()->CanPay(CurrencyOf(shop->IsPriceGold()), CurrentPrice()));
}

// The button is disabled only after the payment check. A player who can't pay yet keeps a working
// button and can try again.
void PregameShopSerialsController::Buy() {
    const auto shop = GetFeature<PregameShopFeature>();
    if (!GetFeature<TradeFeature>()->CanPayOrShop(CurrencyOf(shop->IsPriceGold()), CurrentPrice())) return;
    // If the purchase fails, the button stays disabled for this round.
    View()->_buyButton->SetInteractable(false);
    shop->BuySerial();
}

void PregameShopSerialsController::OnSerialBought() {
    GetSoundService()->LoadAndPlaySound("sfx_PreShopBuyBtn");
    const auto bought = static_cast<std::size_t>(GetFeature<PregameShopFeature>()->Data()->SerialsBought);
    // The count already includes the new unit, so the second purchase lights SerialIcons[1]. If
    // there are fewer icons than units, the extra units are sold without a flight.
    if (bought >= 1 && bought <= View()->SerialIcons.size()) FlyTo(View()->SerialIcons[bought - 1]);
    View()->_onBought.Raise();
    // Offer the next unit only when this one has landed, so that a double tap buys only one unit.
    GetTimerService()->StartTimer(FlightSeconds, WhileAlive([this] { ShowOffer(); }), TimeMode::RealTime);
}

// Moves a copy, so _buyIcon stays in place for the next unit. Without _buyIcon there is nothing to
// copy, and the unit brightens at once.
void PregameShopSerialsController::FlyTo(const stage::Ref<stage::Image>& unit) {
    const auto& from = View()->_buyIcon;
    if (!from) return unit->SetColor(Bought);
    const stage::Ref<stage::Object> flying = &from->GetObject().Clone(&View()->GetObject());
    // The copy gets another parent than the original, so it is placed on the original explicitly
    // before the tween starts.
    flying->GetTransform().SetPosition(from->GetTransform().Position());
    Tweens().Register(stage::Tween::Move(flying, unit->GetTransform().Position(), FlightSeconds)
                          .SetEase(stage::Ease::OutQuad)
                          .OnComplete([this, flying, unit] {
                              flying->Destroy();
                              unit->SetColor(Bought);
                          }));
}

}  // namespace Engine
