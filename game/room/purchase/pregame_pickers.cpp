/*
 * Sells a handful of different products, of which the player may take up to a maximum number.
 * PregameShopPickersController fills the view's slots from the shop's offers and creates one
 * PregamePickerController for each filled slot. A tap goes through the payment check and a
 * purchase flag shared by the pickers, then to PregameShopFeature. The answer comes back as an
 * event that the pickers all receive: the one whose offer was bought marks itself, and the others
 * decide whether they must close. Names and icons arrive separately, when each product's asset has
 * loaded.
 */
#include "game/room/purchase/pregame_pickers.h"

#include "framework/assets/asset_bundles_service.h"
#include "framework/logs/debugger.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/room/effects/bonus_effect_config.h"
#include "game/room/purchase/pregame_parts.h"
#include "game/round/pregame_shop_feature.h"
#include "game/round/room_feature.h"
#include "protocol/cmdDataPurchaseCards.pb.h"
#include "protocol/sharedBonus.pb.h"
#include "stage/core/enum.h"
#include "stage/screen/image.h"
#include "stage/system/format.h"

namespace Engine {

using PickerOffer = pellavo::PurchaseCardsResponse_PregameShop_Offer;

class PregamePickerView final : public BaseView<> {
public:
    stage::Ref<PregamePriceView> _price;
    stage::Ref<stage::Image> _icon;
    stage::Ref<stage::Text> _name;
    stage::Ref<ExtendedButton> Button;
    stage::Ref<stage::Object> BoughtMark;
    STAGE_DESCRIBE(PregamePickerView, (BaseView<>), _price, _icon, _name, Button, BoughtMark)
};
STAGE_REGISTER(PregamePickerView);

class PregameShopPickersView final : public BaseView<> {
public:
    // One view for each offer, in the order of the offers.
    std::vector<stage::Ref<PregamePickerView>> PregamePickerViews;
    stage::Ref<stage::Text> _richText3;
    std::string _text3 = "Choose {0}";
    STAGE_DESCRIBE(PregameShopPickersView, (BaseView<>), PregamePickerViews, _richText3, _text3)
};
REGISTER_SCREEN(PregameShopPickersView, PregameShopPickersController);

// Handles one offer in one slot. It works before its config arrives: the price and button need
// only the offer, while the name and icon wait for SetConfig.
class PregamePickerController final : public BaseViewController<PregamePickerView> {
public:
    PregamePickerController(const PickerOffer& offer, std::shared_ptr<bool> isBuying)
        : _offer(offer), _isBuying(std::move(isBuying)) {}

    void SetConfig(std::shared_ptr<const BonusEffectConfig> config) {
        _config = std::move(config);
        if (View()->_icon) View()->_icon->SetSprite(_config->ProductIcon);
        if (View()->_name) View()->_name->SetText(_config->ProductName);
    }
    // Stops further taps but leaves the product visible. Calling it again changes nothing, which
    // matters because several events can close the same picker.
    void Close() { View()->Button->SetInteractable(false); }

private:
    void OnViewLoaded() override {
        const auto shop = GetFeature<PregameShopFeature>();
        if (View()->_price) View()->_price->SetPrice(_offer.priceamount(), shop->IsOfferPriceGold(_offer.id()));
        if (View()->BoughtMark) View()->BoughtMark->Hide();
        Keep(View()->Button->OnClick.Subscribe([this] { Buy(); }));
        Keep(shop->OnPickerBought.Subscribe(
            [this](const PregameShopData& data, const std::string& offerId,
                const PregameShopFeature::Bonuses& bonuses) { OnPickerBought(data, offerId, bonuses); }));
        // Each picker listens for this, so one failed purchase closes them all, not just the one
        // that was tapped.
        Keep(shop->OnPickerBoughtFailed.Subscribe([this] { Close(); }));
    }

    void Buy() {
        const auto shop = GetFeature<PregameShopFeature>();
        const ItemType currency = CurrencyOf(shop->IsOfferPriceGold(_offer.id()));
        // This check comes before the flag is set. In the other order, a player who can't pay
        // would leave the flag set, and it would block the other products too.
        if (!GetFeature<TradeFeature>()->CanPayOrShop(currency, _offer.priceamount())) return;
        // The exchange sets the flag and returns its old value, so a second tap stops here while
        // the first purchase is still waiting for its answer.
        if (std::exchange(*_isBuying, true)) return;
        Close();
        shop->BuyPicker(_offer.id());
    }

    void OnPickerBought(
        const PregameShopData& data, const std::string& offerId, const PregameShopFeature::Bonuses& bonuses) {
        // Only the picker that was bought clears the shared flag, which lets the others be bought
        // again. It returns early because its button is hidden and needs no further check.
        if (offerId == _offer.id()) {
            *_isBuying = false;
            GetSoundService()->LoadAndPlaySound("sfx_PreShopBuyBtn");
            View()->Button->GetObject().Hide();
            if (View()->BoughtMark) View()->BoughtMark->Show();
            return;
        }
        // Lucky numbers can be bought only once.
        const bool hasLuckyNumbers = std::ranges::any_of(bonuses,
            [](const auto& bonus) { return bonus->effect() == stage::EnumName(BonusEffectType::luckyNumbers); });
        const bool bringsThem = _config && _config->BonusEffectType == BonusEffectType::luckyNumbers;
        // With maxpicks at 2, the remaining pickers close once PickersBought is 2. With one
        // bought, a picker closes only if that purchase contained lucky numbers and its own
        // product brings them too. Until the config has loaded, bringsThem is false.
        if (data.PickersBought >= data.PregameShop->maxpicks() || (hasLuckyNumbers && bringsThem)) Close();
    }

    // A copy, so the picker doesn't depend on the lifetime of the shop's message.
    const PickerOffer _offer;
    // Whether a purchase is under way. All products share this value, so that the player can't buy two at the same
    // time.
    const std::shared_ptr<bool> _isBuying;
    // Null until the asset has loaded.
    std::shared_ptr<const BonusEffectConfig> _config;
};

bool PregameShopPickersController::ShowIn(stage::Object& parent, const stage::Template& look) {
    auto* const view = look.Instantiate(&parent).Find<PregameShopPickersView>();
    if (view) Initialize(*view);
    return view != nullptr;
}

void PregameShopPickersController::OnViewLoaded() {
    // ShowOffers dereferences the shop's data, so it must not run without a shop.
    if (!GetFeature<PregameShopFeature>()->IsShop()) return;
    _sale = WhenSaleEnds(*GetFeature<RoomFeature>(), [this] {
        // The list is read when the sale ends, so pickers that ShowOffers adds later are closed as
        // well.
        for (const auto& picker : _pickers) picker->Close();
    });
    ShowOffers();
}

void PregameShopPickersController::ShowOffers() {
    const auto& shop = *GetFeature<PregameShopFeature>()->Data()->PregameShop;
    if (View()->_richText3) View()->_richText3->SetText(stage::Format(View()->_text3, shop.maxpicks()));
    const auto assets = GetAssetBundlesService();
    // One flag for the whole shop. A flag for each picker would allow two purchases at once.
    const auto isBuying = std::make_shared<bool>(false);
    const auto& slots = View()->PregamePickerViews;
    for (std::size_t i = 0; i < slots.size(); ++i) {
        // With 3 slots and 2 offers, the slot at index 2 is hidden. With 3 slots and 5 offers, the
        // last two offers aren't shown.
        const bool hasOffer = i < static_cast<std::size_t>(shop.offers_size());
        slots[i]->GetObject().SetActive(hasOffer);
        if (!hasOffer) continue;
        const PickerOffer& offer = shop.offers(static_cast<int>(i));
        const auto picker = Create(std::make_shared<PregamePickerController>(offer, isBuying));
        picker->Initialize(*slots[i]);
        _pickers.push_back(picker);
        assets->LoadAsset<BonusEffectConfig>(offer.assetname(), WhileAlive([picker](const auto& loaded) {
            if (loaded.Success()) return picker->SetConfig(loaded.SharedData());
            // Don't sell what can't be shown.
            Debugger::LogError("[Controller][PregameShop] Failed to load Config");
            picker->View()->GetObject().Hide();
        }));
    }
}

}  // namespace Engine
