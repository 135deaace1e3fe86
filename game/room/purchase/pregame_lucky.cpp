#include "game/room/purchase/pregame_lucky.h"

#include <algorithm>

#include "framework/platform/device_service.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/room/hud/balls_line_view.h"
#include "game/room/purchase/pregame_parts.h"
#include "game/round/balls_line_feature.h"
#include "game/round/pregame_shop_feature.h"
#include "game/round/room_feature.h"
#include "game/shell/state_ids.h"
#include "protocol/cmdDataPurchaseCards.pb.h"

namespace Engine {

class LuckyNumberView final : public BaseView<> {
public:
    stage::Ref<stage::Button> _button;
    stage::Ref<stage::Object> _selectedBg;
    stage::Ref<stage::Text> _numberText;
    void Select(bool isSelected) {
        if (_selectedBg) _selectedBg->SetActive(isSelected);
    }
    BOOST_DESCRIBE_CLASS(LuckyNumberView, (BaseView<>), (), (), (_button, _selectedBg, _numberText))
};
STAGE_REGISTER(LuckyNumberView);

class PregameShopLuckyView final : public BaseView<> {
public:
    // Below it stand the buttons of the numbers, in their order.
    stage::Ref<stage::Object> LuckyNumbers;
    stage::Ref<ExtendedButton> BuyButton;
    stage::Ref<PregamePriceView> _price;
    stage::Ref<stage::Object> _purchasingContent, _boughtContent;
    std::vector<stage::Ref<BallView>> _boughtBalls;
    BOOST_DESCRIBE_CLASS(PregameShopLuckyView, (BaseView<>), (), (),
                         (LuckyNumbers, BuyButton, _price, _purchasingContent, _boughtContent, _boughtBalls))
};
REGISTER_SCREEN(PregameShopLuckyView, PregameShopLuckyController);

class BuyLuckyNumbersPopup final : public BasePopupView<> {
public:
    stage::Ref<stage::Object> SelectLNumberViews;
    stage::Ref<ExtendedButton> BuyButton, CloseButton;
    stage::Ref<PregamePriceView> _price;
    BOOST_DESCRIBE_CLASS(BuyLuckyNumbersPopup, (BasePopupView<>), (), (),
                         (SelectLNumberViews, BuyButton, CloseButton, _price))
};
REGISTER_SCREEN(BuyLuckyNumbersPopup, BuyLuckyNumbersPopupController);

namespace {

std::vector<stage::Ref<LuckyNumberView>> NumbersIn(const stage::Ref<stage::Object>& parent) {
    std::vector<stage::Ref<LuckyNumberView>> numbers;
    if (parent)
        for (auto* const view : parent->FindAllInChildren<LuckyNumberView>()) numbers.emplace_back(view);
    return numbers;
}

}  // namespace

void LuckyNumbersChoice::Show(const std::vector<stage::Ref<LuckyNumberView>>& numbers,
                              const stage::Ref<stage::Button>& buy, const stage::Ref<PregamePriceView>& price) {
    _views = numbers;
    _buy = buy;
    _price = price;
    for (std::size_t i = 0; i < _views.size(); ++i) {
        const int number = static_cast<int>(i) + 1;
        _views[i]->Select(false);
        if (_views[i]->_numberText) _views[i]->_numberText->SetText(std::to_string(number));
        Keep(_views[i]->_button->OnClick.Subscribe([this, number] { Choose(number); }));
    }
    Keep(_buy->OnClick.Subscribe([this] { Buy(); }));
    ShowPrice();
}

void LuckyNumbersChoice::Close() {
    _isClosed = true;
    if (_buy) _buy->SetInteractable(false);
}

void LuckyNumbersChoice::Choose(int number) {
    const auto most = static_cast<std::size_t>(GetFeature<PregameShopFeature>()->Data()->PregameShop->maxpicks());
    const bool wasChosen = std::erase(_chosen, number) > 0;
    if (!wasChosen && _chosen.size() >= most) return;
    if (!wasChosen) _chosen.push_back(number);
    _views[static_cast<std::size_t>(number) - 1]->Select(!wasChosen);
    ShowPrice();
}

void LuckyNumbersChoice::ShowPrice() {
    const auto shop = GetFeature<PregameShopFeature>();
    const int price = shop->LuckyNumbersPrice(static_cast<int>(_chosen.size()));
    if (_price) _price->SetPrice(price, shop->IsPriceGold());
    _buy->SetInteractable(price != 0 && !_isClosed);
}

void LuckyNumbersChoice::Buy() {
    const auto shop = GetFeature<PregameShopFeature>();
    const int price = shop->LuckyNumbersPrice(static_cast<int>(_chosen.size()));
    if (!shop->CanWithdraw(price, shop->IsPriceGold()))
        return GetFeature<ShopFeature>()->ShowShopPopup(ShopFor(shop->IsPriceGold()));
    _buy->SetInteractable(false);
    shop->BuyLuckyNumbers(_chosen);
}

bool PregameShopLuckyController::OpensPopup() const { return !GetService<DeviceService>()->Info().IsTablet(); }

bool PregameShopLuckyController::ShowIn(stage::Object& parent, const stage::Template& look) {
    auto* const view = look.Instantiate(&parent).Find<PregameShopLuckyView>();
    if (view) Initialize(*view);
    return view != nullptr;
}

void PregameShopLuckyController::OnViewLoaded() {
    const auto setBought = [this](bool isBought) {
        if (View()->_purchasingContent) View()->_purchasingContent->SetActive(!isBought);
        if (View()->_boughtContent) View()->_boughtContent->SetActive(isBought);
    };
    setBought(false);
    Keep(GetFeature<PregameShopFeature>()->OnLuckyNumbersBought.Subscribe([this, setBought](const PregameShopData&) {
        GetService<SoundService>()->LoadAndPlaySound("sfx_PreShopBuyBtn");
        setBought(true);
        ShowBought();
    }));
    View()->BuyButton->GetObject().SetActive(!OpensPopup());
    if (OpensPopup()) {
        int number = 0;
        for (const auto& view : NumbersIn(View()->LuckyNumbers)) {
            view->Select(false);
            if (view->_numberText) view->_numberText->SetText(std::to_string(++number));
            Keep(view->_button->OnClick.Subscribe([this] { OpenPopup(); }));
        }
        return;
    }
    _choice = Create<LuckyNumbersChoice>();
    _choice->Show(NumbersIn(View()->LuckyNumbers), stage::Ref<stage::Button>(View()->BuyButton.Get()), View()->_price);
    _sale = WhenSaleEnds(*GetFeature<RoomFeature>(), [this] { _choice->Close(); });
}

void PregameShopLuckyController::ShowBought() {
    std::vector<int> numbers = GetFeature<PregameShopFeature>()->Data()->LuckyNumberBalls;
    std::ranges::sort(numbers);
    const auto& balls = View()->_boughtBalls;
    for (std::size_t i = 0; i < balls.size(); ++i) {
        balls[i]->GetObject().SetActive(i < numbers.size());
        if (i < numbers.size()) balls[i]->SetBallNumber(BallsLineFeature::ConvertToBallData(numbers[i]), false);
    }
}

void PregameShopLuckyController::OpenPopup() {
    GetPopupService()->Show(Create<BuyLuckyNumbersPopupController>(), PopupDisplayMode::Regular, {},
                            PopupOptions{.AllowedStates = {StateId::Room}});
}

void BuyLuckyNumbersPopupController::OnViewLoaded() {
    if (!GetFeature<PregameShopFeature>()->IsShop()) return;
    const auto close = [this] { View()->Close(); };
    const auto choice = Create<LuckyNumbersChoice>();
    choice->Show(NumbersIn(View()->SelectLNumberViews), stage::Ref<stage::Button>(View()->BuyButton.Get()),
                 View()->_price);
    if (View()->CloseButton) Keep(View()->CloseButton->OnClick.Subscribe(close));
    Keep(
        GetFeature<PregameShopFeature>()->OnLuckyNumbersBought.Subscribe([close](const PregameShopData&) { close(); }));
    _sale = WhenSaleEnds(*GetFeature<RoomFeature>(), close);
}

}  // namespace Engine
