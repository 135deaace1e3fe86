/*
 * Sells lucky numbers before a round, in a popup or, on large enough tablets, directly in the
 * panel. The panel's controller decides between the two. LuckyChoiceController runs the grid, the
 * price and the purchase in both places and needs to know nothing about its surroundings. When
 * OnLuckyNumbersBought reports the purchase, the panel changes to the bought balls and an open
 * popup closes. Each controller also reacts to the end of the sale by itself.
 */
#include "game/room/purchase/pregame_lucky.h"

#include <algorithm>

#include "framework/platform/device_service.h"
#include "framework/ui/ignoring_double_taps.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/shown.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/room/find_in_room.h"
#include "game/room/hud/balls_line_view.h"
#include "game/room/hud/room_controller.h"
#include "game/room/hud/room_view.h"
#include "game/room/purchase/pregame_parts.h"
#include "game/round/balls_line_feature.h"
#include "game/round/pregame_shop_feature.h"
#include "game/round/room_feature.h"
#include "game/session/state_ids.h"
#include "protocol/cmdDataPurchaseCards.pb.h"
#include "stage/core/stage.h"
#include "stage/screen/canvas.h"
#include "stage/screen/surface.h"

namespace Engine {

// One number that can be chosen. The button is required, while the highlight and the text may be
// missing.
class SelectLNumberView final : public BaseView<> {
public:
    stage::Ref<stage::Button> _button;
    stage::Ref<stage::Object> _selectBg;
    stage::Ref<stage::Text> _numberText;
    STAGE_DESCRIBE(SelectLNumberView, (BaseView<>), _button, _selectBg, _numberText)
};
STAGE_REGISTER(SelectLNumberView);

// Used in the panel as well as in the popup, with a LuckyChoiceController of its own in each.
class LuckyChoiceView final : public BaseView<> {
public:
    // The parent of the numbers, which are copies of `_number`.
    stage::Ref<stage::Object> SelectLNumberViews;
    std::shared_ptr<const stage::Template> _number;
    stage::Ref<ExtendedButton> BuyButton;
    stage::Ref<PregamePriceView> _price;
    // The player's coins. Visible if the price is in coins.
    stage::Ref<stage::Object> _purse;
    STAGE_DESCRIBE(LuckyChoiceView, (BaseView<>), SelectLNumberViews, _number, BuyButton, _price, _purse)
};
REGISTER_SCREEN(LuckyChoiceView, LuckyChoiceController);

class PregameShopLuckyView final : public BaseView<> {
public:
    // The button that opens the popup. It covers the whole panel.
    stage::Ref<ExtendedButton> BuyButton;
    stage::Ref<stage::Object> LuckyNumbers;
    std::shared_ptr<const stage::Template> _number;
    // Once the panel has loaded, at most one of these is visible. Both are hidden while the choice
    // of numbers takes their place.
    stage::Ref<stage::Object> _purchasingContent, _boughtContent;
    std::vector<stage::Ref<BallView>> _boughtBalls;
    // The choice of numbers inside the panel. On devices that count as tablets, it replaces the panel's other content
    // if the screen is at least as large as `_screenForChoice`.
    stage::Ref<LuckyChoiceView> _choice;
    stage::Vector2 _screenForChoice;
    STAGE_DESCRIBE(PregameShopLuckyView, (BaseView<>), BuyButton, LuckyNumbers, _number, _purchasingContent,
        _boughtContent, _boughtBalls, _choice, _screenForChoice)
};
REGISTER_SCREEN(PregameShopLuckyView, PregameShopLuckyController);

class BuyLuckyNumbersPopup final : public BasePopupView<> {
public:
    stage::Ref<LuckyChoiceView> _choice;
    stage::Ref<ExtendedButton> CloseButton;
    STAGE_DESCRIBE(BuyLuckyNumbersPopup, (BasePopupView<>), _choice, CloseButton)
};
REGISTER_SCREEN(BuyLuckyNumbersPopup, BuyLuckyNumbersPopupController);

// The medals that show the progress of the room's minigames. They move aside if the panel would cover them.
class IntermissionMedals final : public stage::Component {
public:
    void SetAside(bool isAside) {
        // Keeping the local placement is what moves the medals: they stand in the new parent as
        // they stood in the old one.
        GetObject().SetParent(&(isAside ? _aside : _usual)->GetObject(), stage::Reparent::KeepLocal);
    }

private:
    stage::Ref<stage::RectTransform> _usual, _aside;
    STAGE_DESCRIBE(IntermissionMedals, (stage::Component), _usual, _aside)
};
STAGE_REGISTER(IntermissionMedals);

namespace {

// Both grids of numbers run from 1 to this one.
constexpr int LastLuckyNumber = 75;

}  // namespace

bool PregameShopLuckyController::ShowIn(stage::Object& parent, const stage::Template& look) {
    auto* const view = look.Instantiate(&parent).Find<PregameShopLuckyView>();
    if (view) Initialize(*view);
    // The result tells the caller whether there is a panel at all; if not, the tips are shown
    // instead.
    return view != nullptr;
}

void PregameShopLuckyController::OnViewLoaded() {
    if (View()->_boughtContent) View()->_boughtContent->Hide();
    ShowNumbers();
    Keep(View()->BuyButton->OnClick.Subscribe([this] { OpenPopup(); }));
    Keep(GetFeature<PregameShopFeature>()->OnLuckyNumbersBought.Subscribe(
        [this](const PregameShopData&) { ShowBought(); }));
    _sale = WhenSaleEnds(*GetFeature<RoomFeature>(), [this] { View()->BuyButton->SetInteractable(false); });
    // Other devices stop here and keep the button with its popup.
    if (!View()->_choice || !GetService<DeviceService>()->Info().IsTablet()) return;
    // The choice gets its controller even if the screen is too small at the moment. ShowOffer()
    // only shows or hides the view, so chosen numbers survive a change of size.
    Create<LuckyChoiceController>()->Initialize(*View()->_choice, false);
    if (const auto room = FindInRoom<RoomController>(*this); room && room->View())
        _medals = room->View()->GetObject().FindInChildren<IntermissionMedals>();
    // The subscription takes care of later changes, so the first layout is done by the direct call
    // below.
    _sizes = stage::Get<stage::Surface>().OnResized.Subscribe([this] { ShowOffer(); });
    ShowOffer();
}

// These numbers are only for show and have no handlers of their own. A tap on them reaches the
// button that covers the panel.
void PregameShopLuckyController::ShowNumbers() {
    if (!View()->_number || !View()->LuckyNumbers) return;
    for (int number = 1; number <= LastLuckyNumber; ++number)
        if (auto* const text = View()->_number->Instantiate(View()->LuckyNumbers.Get()).FindInChildren<stage::Text>())
            text->SetText(std::to_string(number));
}

void PregameShopLuckyController::OnChildrenDisposed() {
    // The medals belong to the room's view and outlive this panel, so put them back.
    if (_medals) _medals->SetAside(false);
}

void PregameShopLuckyController::ShowOffer() {
    const stage::Vector2 screen = View()->GetObject().FindInParents<stage::Canvas>()->GetRect()->Size();
    const stage::Vector2 needed = View()->_screenForChoice;
    // Both sides have to be large enough. If 1000 x 700 is needed, a canvas of 1200 x 600 still
    // gets the button and the popup.
    const bool hasRoom = screen.x >= needed.x && screen.y >= needed.y;
    ShowChoice(hasRoom);
    SetShown(View()->_purchasingContent, !hasRoom);
}

// Shows or hides the choice of numbers. While it is shown, the panel is larger, and the medals above it move aside.
void PregameShopLuckyController::ShowChoice(bool isShown) {
    if (!View()->_choice) return;
    // Hide the choice of numbers before showing it, even if it is already visible: it adapts to the size of the screen
    // only when it appears.
    View()->_choice->GetObject().Hide();
    View()->_choice->GetObject().SetActive(isShown);
    if (_medals) _medals->SetAside(isShown);
    stage::RectTransform& panel = *View()->GetRect();
    // With both anchors in one corner, the size delta is the panel's size. With anchors in
    // opposite corners, a delta of zero makes the panel fill its parent.
    panel.SetAnchors({}, isShown ? stage::Vector2() : stage::Vector2{1, 1});
    // Read the size of the choice only now, after it has appeared and adapted to the screen.
    panel.SetSizeDelta(isShown ? View()->_choice->GetRect()->Size() : stage::Vector2());
}

void PregameShopLuckyController::OpenPopup() {
    GetPopupService()->Show(Create<BuyLuckyNumbersPopupController>(), {.AllowedStates = {StateId::Room}});
}

void PregameShopLuckyController::ShowBought() {
    GetSoundService()->LoadAndPlaySound("sfx_PreShopBuyBtn");
    // End this first. Otherwise, the next change of the screen's size would call ShowOffer() and
    // bring the offer back beside the bought balls.
    _sizes.End();
    ShowChoice(false);
    SetShown(View()->_purchasingContent, false);
    SetShown(View()->_boughtContent, true);
    // This is a copy, so sorting it leaves the order in the shop's data alone.
    std::vector<int> numbers = GetFeature<PregameShopFeature>()->Data()->LuckyNumberBalls;
    std::ranges::sort(numbers);
    const auto& balls = View()->_boughtBalls;
    // The view has a fixed set of balls. If there are five and the player bought three numbers,
    // the last two are hidden.
    for (std::size_t i = 0; i < balls.size(); ++i) {
        balls[i]->GetObject().SetActive(i < numbers.size());
        if (i < numbers.size()) balls[i]->SetBallNumber(BallsLineFeature::ConvertToBallData(numbers[i]), false);
    }
}

void LuckyChoiceController::OnViewLoaded() {
    // Without a shop there is no price or limit to read, so the view gets neither numbers nor
    // handlers.
    if (!GetFeature<PregameShopFeature>()->IsShop()) return;
    AddNumbers();
    SetShown(View()->_purse, GetFeature<PregameShopFeature>()->IsPriceGold());
    Keep(View()->BuyButton->OnClick.Subscribe([this] { Buy(); }));
    _sale = WhenSaleEnds(*GetFeature<RoomFeature>(), [this] {
        // Remember this, because each later choice runs ShowPrice() again and would otherwise
        // enable the button after the sale.
        _isSaleOver = true;
        ShowPrice();
    });
    ShowPrice();
}

void LuckyChoiceController::AddNumbers() {
    if (!View()->_number || !View()->SelectLNumberViews) return;
    for (int number = 1; number <= LastLuckyNumber; ++number) {
        auto* const view = View()->_number->Instantiate(View()->SelectLNumberViews.Get()).Find<SelectLNumberView>();
        // Stop instead of skipping a number: Choose() finds number n at index n - 1, and a gap
        // would shift all the numbers after it.
        if (!view) return;
        view->GetObject().SetName("Lucky " + std::to_string(number));
        if (view->_numberText) view->_numberText->SetText(std::to_string(number));
        if (view->_selectBg) view->_selectBg->Hide();
        // A second tap takes a number back, so an accidental double tap would undo the choice at
        // once.
        Keep(view->_button->OnClick.Subscribe(IgnoringDoubleTaps([this, number] { Choose(number); })));
        _numbers.emplace_back(view);
    }
}

void LuckyChoiceController::Choose(int number) {
    const auto shop = GetFeature<PregameShopFeature>()->Data();
    // Erasing tells at the same time whether the number was chosen. The limit applies only to new
    // numbers: with three of three chosen, a fourth is ignored, but a tap on one of the three
    // frees its place.
    const bool wasChosen = std::erase(_chosen, number) > 0;
    if (!shop || (!wasChosen && static_cast<int>(_chosen.size()) >= shop->PregameShop->maxpicks())) return;
    if (!wasChosen) _chosen.push_back(number);
    const auto& view = _numbers[static_cast<std::size_t>(number) - 1];
    SetShown(view->_selectBg, !wasChosen);
    ShowPrice();
}

void LuckyChoiceController::ShowPrice() {
    const auto shop = GetFeature<PregameShopFeature>();
    // The price depends on how many numbers are chosen, not on which. At a price of 0, the button
    // stays disabled.
    const int price = shop->LuckyNumbersPrice(static_cast<int>(_chosen.size()));
    if (View()->_price) View()->_price->SetPrice(price, shop->IsPriceGold());
    View()->BuyButton->SetInteractable(price != 0 && !_isSaleOver);
}

void LuckyChoiceController::Buy() {
    const auto shop = GetFeature<PregameShopFeature>();
    const int price = shop->LuckyNumbersPrice(static_cast<int>(_chosen.size()));
    // If the player can't pay, leave the button enabled and the choice as it is, so that they can
    // try again.
    if (!GetFeature<TradeFeature>()->CanPayOrShop(CurrencyOf(shop->IsPriceGold()), price)) return;
    // Disable the button until the player changes the choice.
    View()->BuyButton->SetInteractable(false);
    // The result isn't handled here. The panel and the popup learn of the purchase from
    // OnLuckyNumbersBought.
    shop->BuyLuckyNumbers(_chosen);
}

void BuyLuckyNumbersPopupController::OnViewLoaded() {
    // Close the popup, unless the player has already closed it.
    const auto close = [this] {
        if (View()) View()->Close();
    };
    // Each popup gets a new controller for the choice, so it opens with no numbers chosen,
    // whatever was chosen in an earlier one.
    Create<LuckyChoiceController>()->Initialize(*View()->_choice, false);
    if (View()->CloseButton) Keep(View()->CloseButton->OnClick.Subscribe(close));
    Keep(
        GetFeature<PregameShopFeature>()->OnLuckyNumbersBought.Subscribe([close](const PregameShopData&) { close(); }));
    _sale = WhenSaleEnds(*GetFeature<RoomFeature>(), close);
}

}  // namespace Engine
