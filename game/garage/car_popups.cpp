/*
 * Runs three popups about a single car: an offer to buy it, a preview, and a presentation of the
 * new car. The offer and the preview embed a cosmetics controller and pass their loading callback
 * to it, so loading ends when the car is visible. ShowOffer redraws the offer after changes of
 * ownership, pack, paint or sale time. A successful purchase first deposits the reward, then asks
 * the garage feature to present the car, with a callback that closes the offer.
 */
#include "game/garage/car_popups.h"

#include "framework/core/mono_service.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/sound_service.h"
#include "game/cars/car_avatar.h"
#include "game/cars/garage_feature.h"
#include "game/catalogue/package.h"
#include "game/catalogue/shop_pack.h"
#include "game/garage/car_cosmetics.h"
#include "game/garage/car_cosmetics_view.h"
#include "game/guide/tooltip_feature.h"
#include "game/inventory/pending_reward.h"
#include "game/payments/payments_service.h"
#include "game/payments/shop_model.h"
#include "game/session/marketing_analytics.h"
#include "game/session/server_countdown.h"
#include "game/session/server_time_service.h"
#include "game/shop/view/purchase_button.h"
#include "protocol/cmdDataShopGet.pb.h"
#include "protocol/cmdDataShopPurchaseConsume.pb.h"

namespace Engine {

// The preview uses this view as it is, and the purchase view extends it, so both share the
// embedded car and the description.
class BaseCarPopupView : public BasePopupView<> {
public:
    // The type is qualified because the member has the same name and hides it inside the class.
    stage::Ref<Engine::CarCosmeticsView> CarCosmeticsView;
    stage::Ref<stage::Text> _description;
    STAGE_DESCRIBE(BaseCarPopupView, (BasePopupView<>), CarCosmeticsView, _description)
};
REGISTER_SCREEN(BaseCarPopupView, CarPreviewPopupController);

class CarPurchasePopupView final : public BaseCarPopupView {
public:
    stage::Ref<PurchaseButtonView> _buyBtn;
    // ShowOffer switches these three. For an owned car, `_ownState` is shown in place of the buy
    // button, and the other two are hidden.
    stage::Ref<stage::Object> _buyTheCarFirstNotice, _saleState, _ownState;
    stage::Ref<stage::Text> _originalValue;
    stage::Ref<TimerText> _saleTimer;
    STAGE_DESCRIBE(CarPurchasePopupView, (BaseCarPopupView), _buyBtn, _buyTheCarFirstNotice, _saleState, _ownState,
        _originalValue, _saleTimer)
};
REGISTER_SCREEN(CarPurchasePopupView, CarPurchasePopupController);

class CarPurchaseCompletePopupView final : public BasePopupView<> {
public:
    stage::Ref<ExtendedButton> _claimBtn;
    stage::Ref<stage::Text> _title;
    stage::Ref<CarRarityView> _rarity;
    // The container's position in the template is where the car stops: OnViewLoaded moves it aside
    // and then drives it back there.
    stage::Ref<stage::RectTransform> CarContainer, _leftCurtain, _rightCurtain;
    stage::Ref<stage::Object> _confetti;
    // Seconds.
    float _curtainTime = 0.6f, _driveTime = 0.5f;
    STAGE_DESCRIBE(CarPurchaseCompletePopupView, (BasePopupView<>), _claimBtn, _title, _rarity, CarContainer,
        _leftCurtain, _rightCurtain, _confetti, _curtainTime, _driveTime)
};
REGISTER_SCREEN(CarPurchaseCompletePopupView, CarPurchaseCompletePopupController);

void CarPurchasePopupController::OnViewLoaded() {
    // Without a pack nothing is set up here, and OnPostLoadAssets completes at once.
    if (!_pack) return;
    const auto view = View();
    view->_buyBtn->InjectShopPack(*_pack->PackModel->ShopPack, _pack->PackModel);
    Keep(view->_buyBtn->OnPurchaseCompleted.Subscribe([this](PurchaseResult& result) {
        // After a failure the offer stays open and unchanged.
        if (result.Failed()) return;
        // Deposit the car now, so that "My cars" has it when it opens.
        result.TakeReward()->Deposit();
        GetService<IMarketingAnalyticsService>()->SendOnce(MarketingAnalyticsEvent::first_car_skin_purchase);
        OnPurchased();
    }));
    ShowOffer();
    const auto garage = GetFeature<GarageFeature>();
    // Update the offer if the player gets the car in another way, such as from a chest or on another device.
    Keep(garage->OnCarAvatarAdded.Subscribe([this](const GameContentCarAvatar&) { ShowOffer(); }));
    // Update the price, for example when a sale ends.
    Keep(garage->OnCategoriesUpdated.Subscribe([this, garage] {
        // The old pack stays if the garage has none for this car now, and also during a purchase,
        // so that the button's pack is not swapped in the middle of it. `_wanted` remains the pack
        // that was pressed.
        const auto pack = garage->TryGetCarAvatarShopPack(_pack->CarAvatar->Hri);
        if (!pack || GetService<PaymentsService>()->IsBuying()) return;
        _pack = pack;
        View()->_buyBtn->InjectShopPack(*_pack->PackModel->ShopPack, _pack->PackModel);
        ShowOffer();
    }));
    const auto guides = GetFeature<TooltipFeature>();
    // The guide points at the buy button only if this is the tutorial car, the player does not
    // have it yet, and the "garage_mycars" guide that follows the purchase may still be shown.
    if (garage->IsTutorialCar(*_pack->CarAvatar) && !garage->HasCar(_pack->CarAvatar->Hri) &&
        guides->CheckShowTooltip("garage_mycars"))
        guides->ShowTooltip({.TooltipId = "garage_carpack_purchase",
            .UseArrow = true,
            .Priority = 9,
            .HighlightedElements = {view->_buyBtn->GetRect()},
            .GhostGuide = true});
}

// Works out the whole state anew, so each subscription can simply call it again. Owning the car
// takes precedence over both a sale and an extra paint.
void CarPurchasePopupController::ShowOffer() {
    const auto* const time = _pack->Sale ? &_pack->Sale->timerange() : nullptr;
    const bool isOwned = GetFeature<GarageFeature>()->HasCar(_pack->CarAvatar->Hri);
    const bool isSale = !isOwned && time &&
                        GetService<ServerTimeService>()->IsTimeSpanCurrentlyActive(time->startsat(), time->endsat());
    // If the player has chosen a paint that costs extra, say so instead of describing the car.
    const bool isPaintExtra = !isOwned && WantedPaint();
    View()->_buyTheCarFirstNotice->SetActive(isPaintExtra);
    View()->_description->GetObject().SetActive(!isPaintExtra);
    View()->_description->SetText(_pack->CarAvatar->Description);
    View()->_ownState->SetActive(isOwned);
    View()->_buyBtn->GetObject().SetActive(!isOwned);
    View()->_saleState->SetActive(isSale);
    View()->_originalValue->SetText(std::to_string(_pack->OriginalPrice()));
    // `isSale` implies that `time` is set, so it is not read when the pack has no sale. The
    // callback evaluates the time span again, which removes the sale state once the span is over.
    CountDownTo(View()->_saleTimer, isSale ? time->endsat() : 0, WhileAlive([this] { ShowOffer(); }));
}

// The first ShowOffer runs before the cosmetics controller exists, so until then the paint comes
// from the pressed pack. No paint and the default paint both give null.
const GameContentCarAddon* CarPurchasePopupController::WantedPaint() const {
    const auto* const tried =
        _cosmetics ? _cosmetics->CarCosmetics().GetAddon(CarAvatarSlot::SkinSlot) : _wanted->Addon;
    return tried == _pack->CarAvatar->DefaultSkin() ? nullptr : tried;
}

// Shows the new car between two curtains. While they hide the screen, this popup closes and "My cars" opens. After the
// purchase of the first car, a guide shows the player how to open "My cars" instead.
void CarPurchasePopupController::OnPurchased() {
    const auto garage = GetFeature<GarageFeature>();
    const auto guides = GetFeature<TooltipFeature>();
    // This has to happen here, because OnChildrenDisposed leaves the guides alone once `_isBought`
    // is set.
    guides->ForcefullyStop({"garage_carpack_purchase"});
    _isBought = true;
    // A copy, since the shared pack is const. It carries the paint being tried on now, which may
    // differ from the one that was pressed.
    CarShopPackModel wanted = *_wanted;
    wanted.Addon = WantedPaint();
    const bool isGuided = garage->IsTutorialCar(*_pack->CarAvatar) && guides->CheckShowTooltip("garage_mycars");
    // The lambda holds copies and not `this`, so it does not need the controller to exist when it
    // runs. The view is tested because the popup may be gone by then.
    garage->ShowPurchasedCar(_pack->PackModel->ShopPack->Package->Items, 0, [garage, wanted, isGuided, view = View()] {
        if (view) view->Close();
        if (!isGuided) garage->OnShowOwnedCar.Raise(wanted);
    });
}

void CarPurchasePopupController::OnPostLoadAssets(ResultCallback onComplete) {
    if (!_pack) return onComplete({});
    // From here on WantedPaint asks this controller, whose cosmetics are empty until it is
    // initialized. ShowOffer must therefore not run before the Init call below.
    _cosmetics = Create<CarCosmeticsController>();
    Keep(_cosmetics->OnCosmeticsChanged.Subscribe([this] { ShowOffer(); }));
    // Show the car in the paint that the player has chosen.
    CarAvatarCosmetics car = _pack->CarAvatar->GenerateCarAvatarCosmetics();
    // A null addon means that the car itself was pressed, so it keeps its generated cosmetics.
    if (_wanted->Addon) car.SetAddon(CarAvatarSlot::SkinSlot, _wanted->Addon);
    _cosmetics->Init(*View()->CarCosmeticsView, car, true, [onComplete] { onComplete({}); });
}

void CarPurchasePopupController::OnChildrenDisposed() {
    // Stop the guide that explains this popup, but not after a purchase: then the next guide is already visible, and
    // would be stopped as well.
    if (!_isBought) GetFeature<TooltipFeature>()->ForcefullyStop({"garage_carpack_purchase"});
}

void CarPreviewPopupController::Init(const GameContentCarAvatar& car) {
    // Only the address is kept, so the car must outlive the popup. It is set before Show because
    // the loading methods read it.
    _car = &car;
    GetPopupService()->Show(
        std::static_pointer_cast<CarPreviewPopupController>(shared_from_this()), PopupDisplayMode::OnTopShowPrevious);
}

void CarPreviewPopupController::OnViewLoaded() {
    if (_car) View()->_description->SetText(_car->Description);
}

void CarPreviewPopupController::OnPostLoadAssets(ResultCallback onComplete) {
    if (!_car) return onComplete({});
    Create<CarCosmeticsController>()->Init(
        *View()->CarCosmeticsView, _car->GenerateCarAvatarCosmetics(), true, [onComplete] { onComplete({}); });
}

void CarPurchaseCompletePopupController::OnViewLoaded() {
    const auto view = View();
    Keep(view->_claimBtn->OnClick.Subscribe([this] {
        GetSoundService()->LoadAndPlaySound("sfx_Claim_click");
        // Blocks a second press while the popup is closing.
        View()->_claimBtn->SetInteractable(false);
        View()->Close();
    }));
    view->_confetti->Hide();
    // The claim button is connected before this check, so the popup can be closed even without a
    // car.
    if (!_car) return;
    view->_title->SetText(_car->Name);
    view->_rarity->Show(_car->Rarity);
    _avatar = Create<CarAvatarController>();
    _avatar->Init(_car->GenerateCarAvatarCosmetics(), view->CarContainer,
        {.Animation = CarAvatarAnimation::street, .OnShown = {}});
    const float way = view->CarContainer->Width() * 3;
    // Starts the car three container widths to the left. With a width of 400 and x = 50, `way` is
    // 1200 and the car starts at -1150. The tween below reads the position after this move, so
    // adding `way` leads back to 50.
    view->CarContainer->SetAnchoredPosition(view->CarContainer->AnchoredPosition() - stage::Vector2{way, 0});
    Tweens().Register(stage::Tween::Sequence()
                          .Wait(view->_curtainTime)
                          .Append(stage::Tween::MoveAnchoredX(
                              view->CarContainer, view->CarContainer->AnchoredPosition().x + way, view->_driveTime)
                                      .SetEase(stage::Ease::OutQuad))
                          .Call([this] { Arrive(); })
                          .SetTarget(view));
    // Closed, the curtains meet in the middle. Open, they leave enough space for the car, however narrow the screen is.
    const float closed = view->GetRect()->Width() / 2 / view->_leftCurtain->Width() + 0.1f;
    // With a view 1200 wide and a curtain 500 wide, `closed` is 600 / 500 + 0.1 = 1.3 and `open`
    // about 0.43. In a view 3000 wide, `closed` is 3.1 and `open` is capped at 1.
    const float open = std::min(closed / 3, 1.f);
    // The negative side mirrors the right curtain.
    for (const auto& [curtain, side] : {std::pair{view->_leftCurtain, 1.f}, {view->_rightCurtain, -1.f}}) {
        curtain->SetLocalScale({side * closed, 1, 1});
        // Opening takes as long as the wait in the car's sequence, so the car sets off when the
        // curtains stop.
        Tweens().Register(
            stage::Tween::Scale(curtain, {side * open, 1, 1}, view->_curtainTime).SetEase(stage::Ease::InOutSine));
    }
    GetSoundService()->LoadAndPlaySound("sfx_garage_new_car");
}

// Calls `_onCurtain` once, when the popup covers the screen, or when it closes because it couldn't be loaded.
void CarPurchaseCompletePopupController::PopupStateChanged() {
    const bool isOverAll = State() == PopupState::Shown || State() == PopupState::Closed;
    // The exchange empties the member before the call, so closing after being shown does not call
    // it again, nor does a state change caused by the callback itself.
    if (const auto onCurtain = isOverAll ? std::exchange(_onCurtain, {}) : nullptr) onCurtain();
}

// The car rocks once on its wheels.
void CarPurchaseCompletePopupController::Arrive() {
    if (!_avatar) return;
    // The car has stopped, so the street animation from the drive ends here.
    _avatar->PlayAnimation(CarAvatarAnimation::idle);
    View()->_confetti->Show();
    const auto& place = View()->CarContainer;
    // Ends at angle 0 after 0.34 seconds, so the container is left level.
    Tweens().Register(stage::Tween::Sequence()
                          .Append(stage::Tween::Rotate(place, -3, 0.1f))
                          .Append(stage::Tween::Rotate(place, 2, 0.12f))
                          .Append(stage::Tween::Rotate(place, 0, 0.12f))
                          .SetTarget(place));
}

// Raising the event here and not in the claim handler starts the tutorial after this popup's
// children are gone, however it was closed.
void CarPurchaseCompletePopupController::OnChildrenDisposed() {
    const auto garage = GetFeature<GarageFeature>();
    if (_car && garage->IsTutorialCar(*_car)) garage->OnShowMyCarsTutorial.Raise();
}

}  // namespace Engine
