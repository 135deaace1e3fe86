#include "game/room/purchase/pregame_lucky.h"

#include <algorithm>

#include "framework/ui/popups/popup_service.h"
#include "framework/ui/shown.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/room/hud/balls_line_view.h"
#include "game/room/purchase/pregame_parts.h"
#include "game/round/balls_line_feature.h"
#include "game/round/pregame_shop_feature.h"
#include "game/round/room_feature.h"
#include "game/session/state_ids.h"
#include "protocol/cmdDataPurchaseCards.pb.h"

namespace Engine {

class SelectLNumberView final : public BaseView<> {
public:
    stage::Ref<stage::Button> _button;
    stage::Ref<stage::Object> _selectBg;
    stage::Ref<stage::Text> _numberText;
    STAGE_DESCRIBE(SelectLNumberView, (BaseView<>), _button, _selectBg, _numberText)
};
STAGE_REGISTER(SelectLNumberView);

class PregameShopLuckyView final : public BaseView<> {
public:
    stage::Ref<ExtendedButton> BuyButton;
    stage::Ref<stage::Object> _purchasingContent, _boughtContent;
    std::vector<stage::Ref<BallView>> _boughtBalls;
    STAGE_DESCRIBE(PregameShopLuckyView, (BaseView<>), BuyButton, _purchasingContent, _boughtContent, _boughtBalls)
};
REGISTER_SCREEN(PregameShopLuckyView, PregameShopLuckyController);

class BuyLuckyNumbersPopup final : public BasePopupView<> {
public:
    // Takes a copy for each number.
    stage::Ref<stage::Object> SelectLNumberViews;
    std::shared_ptr<const stage::Template> _number;
    stage::Ref<ExtendedButton> BuyButton, CloseButton;
    stage::Ref<PregamePriceView> _price;
    STAGE_DESCRIBE(BuyLuckyNumbersPopup, (BasePopupView<>), SelectLNumberViews, _number, BuyButton, CloseButton, _price)
};
REGISTER_SCREEN(BuyLuckyNumbersPopup, BuyLuckyNumbersPopupController);

namespace {

constexpr int LastLuckyNumber = 75;

}  // namespace

bool PregameShopLuckyController::ShowIn(stage::Object& parent, const stage::Template& look) {
    auto* const view = look.Instantiate(&parent).Find<PregameShopLuckyView>();
    if (view) Initialize(*view);
    return view != nullptr;
}

void PregameShopLuckyController::OnViewLoaded() {
    if (View()->_boughtContent) View()->_boughtContent->Hide();
    Keep(View()->BuyButton->OnClick.Subscribe([this] { OpenPopup(); }));
    Keep(GetFeature<PregameShopFeature>()->OnLuckyNumbersBought.Subscribe(
        [this](const PregameShopData&) { ShowBought(); }));
    _sale = WhenSaleEnds(*GetFeature<RoomFeature>(), [this] { View()->BuyButton->SetInteractable(false); });
}

void PregameShopLuckyController::OpenPopup() {
    GetPopupService()->Show(Create<BuyLuckyNumbersPopupController>(), {.AllowedStates = {StateId::Room}});
}

void PregameShopLuckyController::ShowBought() {
    GetSoundService()->LoadAndPlaySound("sfx_PreShopBuyBtn");
    if (View()->_purchasingContent) View()->_purchasingContent->Hide();
    if (View()->_boughtContent) View()->_boughtContent->Show();
    std::vector<int> numbers = GetFeature<PregameShopFeature>()->Data()->LuckyNumberBalls;
    std::ranges::sort(numbers);
    const auto& balls = View()->_boughtBalls;
    for (std::size_t i = 0; i < balls.size(); ++i) {
        balls[i]->GetObject().SetActive(i < numbers.size());
        if (i < numbers.size()) balls[i]->SetBallNumber(BallsLineFeature::ConvertToBallData(numbers[i]), false);
    }
}

void BuyLuckyNumbersPopupController::OnViewLoaded() {
    if (!GetFeature<PregameShopFeature>()->IsShop()) return;
    // The player may have closed it himself.
    const auto close = [this] {
        if (View()) View()->Close();
    };
    AddNumbers();
    Keep(View()->BuyButton->OnClick.Subscribe([this] { Buy(); }));
    if (View()->CloseButton) Keep(View()->CloseButton->OnClick.Subscribe(close));
    Keep(
        GetFeature<PregameShopFeature>()->OnLuckyNumbersBought.Subscribe([close](const PregameShopData&) { close(); }));
    _sale = WhenSaleEnds(*GetFeature<RoomFeature>(), close);
    ShowPrice();
}

void BuyLuckyNumbersPopupController::AddNumbers() {
    if (!View()->_number || !View()->SelectLNumberViews) return;
    for (int number = 1; number <= LastLuckyNumber; ++number) {
        auto* const view = View()->_number->Instantiate(View()->SelectLNumberViews.Get()).Find<SelectLNumberView>();
        if (!view) return;
        view->GetObject().SetName("Lucky " + std::to_string(number));
        if (view->_numberText) view->_numberText->SetText(std::to_string(number));
        if (view->_selectBg) view->_selectBg->Hide();
        Keep(view->_button->OnClick.Subscribe([this, number] { Choose(number); }));
        _numbers.emplace_back(view);
    }
}

void BuyLuckyNumbersPopupController::Choose(int number) {
    const auto shop = GetFeature<PregameShopFeature>()->Data();
    const bool wasChosen = std::erase(_chosen, number) > 0;
    if (!shop || (!wasChosen && static_cast<int>(_chosen.size()) >= shop->PregameShop->maxpicks())) return;
    if (!wasChosen) _chosen.push_back(number);
    const auto& view = _numbers[static_cast<std::size_t>(number) - 1];
    SetShown(view->_selectBg, !wasChosen);
    ShowPrice();
}

void BuyLuckyNumbersPopupController::ShowPrice() {
    const auto shop = GetFeature<PregameShopFeature>();
    const int price = shop->LuckyNumbersPrice(static_cast<int>(_chosen.size()));
    if (View()->_price) View()->_price->SetPrice(price, shop->IsPriceGold());
    View()->BuyButton->SetInteractable(price != 0);
}

void BuyLuckyNumbersPopupController::Buy() {
    const auto shop = GetFeature<PregameShopFeature>();
    const int price = shop->LuckyNumbersPrice(static_cast<int>(_chosen.size()));
    if (!GetFeature<TradeFeature>()->CanPayOrShop(CurrencyOf(shop->IsPriceGold()), price)) return;
    // Until the choice changes.
    View()->BuyButton->SetInteractable(false);
    shop->BuyLuckyNumbers(_chosen);
}

}  // namespace Engine
