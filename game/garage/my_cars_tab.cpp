/*
 * Lets the player look through the owned cars, try paints and parts on one, and then drive it or
 * pay for what is missing. `_cosmetics` holds the car as it is tried on: a click in the list loads
 * a car into it, and its change event leads to OnCosmeticsChanged, which asks GarageFeature for
 * the offer and shows the button or note that suits it. Buying takes one pack after another
 * through BuyNext and ends in Drive, which saves the car. OnTabInitialized has to create
 * `_cosmetics` before it calls ShowExtras and ListCars, because both use it.
 */
#include "game/garage/my_cars_tab.h"

#include <algorithm>

#include "framework/logs/debugger.h"
#include "framework/ui/lists/copies.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/sound_service.h"
#include "game/cars/car_avatar.h"
#include "game/cars/garage_feature.h"
#include "game/catalogue/shop_pack.h"
#include "game/garage/addon_purchase_popup.h"
#include "game/garage/car_cosmetics.h"
#include "game/garage/car_cosmetics_view.h"
#include "game/guide/tooltip_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/pending_reward.h"
#include "game/payments/payments_service.h"
#include "game/session/generic_info_popup.h"
#include "game/shop/shop_feature.h"
#include "stage/core/stage.h"
#include "stage/screen/surface.h"
#include "stage/widgets/layout.h"
#include "stage/widgets/scroll_view.h"

namespace Engine {

// One car in the list. ShowMarks sets its three marks separately, so a car can be both selected
// and equipped.
class CarSelectorButtonView final : public BaseView<> {
public:
    stage::Ref<ExtendedButton> _button;
    stage::Ref<stage::RectTransform> _carContainer;
    stage::Ref<stage::Object> _selectedHighlight, _equippedIndicator, _newIndicator;
    STAGE_DESCRIBE(CarSelectorButtonView, (BaseView<>), _button, _carContainer, _selectedHighlight, _equippedIndicator,
        _newIndicator)
};
STAGE_REGISTER(CarSelectorButtonView);

// All cars of one rarity.
class CarSelectorRarityContainerView final : public BaseView<> {
public:
    // Set by AddCar and not by the template. `_groups` is sorted by it.
    CarRarity Rarity{};
    stage::Ref<stage::Object> _head;
    stage::Ref<CarRarityView> _rarity;
    stage::Ref<stage::Text> _countText;
    stage::Ref<stage::GridLayout> _container;
    // The model from which AddCar copies the buttons of this group. It stays hidden itself.
    stage::Ref<CarSelectorButtonView> _car;
    STAGE_DESCRIBE(CarSelectorRarityContainerView, (BaseView<>), _head, _rarity, _countText, _container, _car)
};
STAGE_REGISTER(CarSelectorRarityContainerView);

class MyCarsTabView final : public BaseTabContentView<> {
public:
    stage::Ref<Engine::CarCosmeticsView> CarCosmeticsView;
    stage::Ref<stage::ScrollView> _carSelector;
    stage::Ref<stage::Text> _totalCarsCountText;
    // The model for the groups. It stays hidden, but its place among its siblings decides where
    // the groups go.
    stage::Ref<CarSelectorRarityContainerView> _carGroup;
    stage::Ref<BaseTabButtonView> _skinsTab, _addonTab;
    stage::Ref<stage::Object> _skins, _addons;
    stage::Ref<stage::Text> _description;
    // Only one of these is visible: the button to drive the car, the button to buy its parts, or a note that says why
    // there is neither.
    stage::Ref<ExtendedButton> _selectBtn, _buyBtn;
    stage::Ref<stage::Text> _note;
    stage::Ref<Engine::PackageView> PackageView;
    // The badge with the number of new cars, on the button that opens this tab. `CarshopButton` opens the shop's tab.
    stage::Ref<stage::Object> _counter;
    stage::Ref<stage::Text> _counterText;
    stage::Ref<stage::RectTransform> CarshopButton;

    STAGE_DESCRIBE(MyCarsTabView, (BaseTabContentView<>), CarCosmeticsView, _carSelector, _totalCarsCountText,
        _carGroup, _skinsTab, _addonTab, _skins, _addons, _description, _selectBtn, _buyBtn, _note, PackageView,
        _counter, _counterText, CarshopButton)
};
REGISTER_SCREEN(MyCarsTabView, MyCarsTabController);

namespace {

// AddCar and Drive use this to carry the paint alone over to the small picture in the list,
// without the other parts.
const GameContentCarAddon* PaintOf(const CarAvatarCosmetics& car) { return car.GetAddon(CarAvatarSlot::SkinSlot); }

}  // namespace

void MyCarsTabController::OnTabInitialized() {
    const auto view = View();
    const auto garage = GetFeature<GarageFeature>();
    view->_carGroup->GetObject().Hide();
    const auto current = garage->GetCurrentCarCosmetics();
    // Without a current car, `_cosmetics` stays null and nothing is subscribed, so the handlers
    // below needn't check it. ShowTab can still run, which is why ShowTutorial does check.
    if (!current) return;

    Keep(view->_skinsTab->OnClick().Subscribe([this] { ShowExtras(false); }));
    Keep(view->_addonTab->OnClick().Subscribe([this] { ShowExtras(true); }));
    Keep(view->_selectBtn->OnClick.Subscribe([this] { Drive(_cosmetics->CarCosmetics()); }));
    Keep(view->_buyBtn->OnClick.Subscribe([this] { OnBuyClick(); }));

    // Used for the event and also called directly at the end, because the event tells only of
    // later changes. With 3 new cars the badge says "3", and with 0 it is hidden.
    const auto count = [view](int cars) {
        view->_counter->SetActive(cars > 0);
        view->_counterText->SetText(std::to_string(cars));
    };
    Keep(garage->OnNewCarsAddedCountUpdated.Subscribe(count));
    Keep(garage->OnCarAvatarAdded.Subscribe([this](const GameContentCarAvatar&) { ListCars(); }));
    // A part that has just been added can change the offer although the tried-on car is the same,
    // so the buttons are worked out again too.
    Keep(garage->OnCarAddonAdded.Subscribe([this](const GameContentCarAddon&) {
        _cosmetics->Refresh();
        OnCosmeticsChanged();
    }));
    Keep(garage->OnShowOwnedCar.Subscribe([this](const CarShopPackModel& pack) { OnShowOwnedCar(pack); }));
    Keep(stage::Get<stage::Surface>().OnResized.Subscribe([this] { ArrangeList(); }));

    _cosmetics = Create<CarCosmeticsController>();
    // Subscribe before Init, so that a change raised while the first car loads isn't missed.
    Keep(_cosmetics->OnCosmeticsChanged.Subscribe([this] { OnCosmeticsChanged(); }));
    _cosmetics->Init(*view->CarCosmeticsView, *current);
    ShowExtras(false);
    ListCars();
    count(garage->NewCarsAddedCount());
}

void MyCarsTabController::ShowExtras(bool isExtras) {
    const auto view = View();
    view->_skins->SetActive(!isExtras);
    view->_addons->SetActive(isExtras);
    view->_description->GetObject().SetActive(!isExtras);
    view->_skinsTab->ChangeSelectionState(!isExtras);
    view->_addonTab->ChangeSelectionState(isExtras);
    // The markers belong to the empty places for parts, so they are off while the paints are
    // shown.
    _cosmetics->EnableAddonMarkers(isExtras);
}

// Lists the rarest cars first.
void MyCarsTabController::ListCars() {
    auto cars = GetFeature<GarageFeature>()->GetOwnedCarAvatars();
    // Cars of equal rarity keep the order in which the garage returned them.
    std::ranges::stable_sort(cars, std::ranges::greater(), &GameContentCarAvatar::Rarity);
    // Cars are recognised by their address. That lets this function run again after each new car
    // and add just what isn't listed yet.
    for (const GameContentCarAvatar* const car : cars)
        if (std::ranges::find(_cars, car, &ListedCar::Car) == _cars.end()) AddCar(*car);
    View()->_totalCarsCountText->SetText(std::to_string(_cars.size()) + (_cars.size() == 1 ? " car" : " cars"));
    ArrangeList();
    ShowMarks();
}

void MyCarsTabController::AddCar(const GameContentCarAvatar& car) {
    // `_groups` goes from the rarest to the most common, so the first group that isn't rarer than
    // the car is either its own or the one before which a new group belongs. With groups of rarity
    // 4 and 2, a car of rarity 3 finds the 2, and its new group goes in at index 1. If none is
    // found, the new group goes to the end.
    auto group = std::ranges::find_if(_groups, [&](const auto& each) { return each->Rarity <= car.Rarity; });
    if (group == _groups.end() || (*group)->Rarity != car.Rarity) {
        const auto added = ShowCopy(*View()->_carGroup);
        added->Rarity = car.Rarity;
        added->_rarity->Show(car.Rarity);
        added->_car->GetObject().Hide();
        // Add 1, because the object from which the groups are copied comes before all groups.
        added->GetObject().SetSiblingIndex(
            View()->_carGroup->GetObject().SiblingIndex() + static_cast<std::size_t>(group - _groups.begin()) + 1);
        // Inserting can invalidate `group`, so go on with the iterator that insert returns.
        group = _groups.insert(group, added);
    }
    const auto button = ShowCopy(*(*group)->_car);
    button->GetObject().SetName(car.Hri);
    // The handler keeps a reference to the car, and `_cars` keeps its address, so the car must
    // live longer than this tab. The saved configuration is read at the click, which brings in a
    // paint saved since the button was made.
    Keep(button->_button->OnClick.Subscribe(
        [this, &car] { _cosmetics->LoadCar(GetFeature<GarageFeature>()->GetSavedCarConfiguration(car)); }));
    // This comes first because the picture is set up through `_cars.back()` and the count below
    // must include the new car.
    _cars.push_back({&car, button, Create<CarAvatarController>()});
    // Show the car without extras, but in the paint that the player has chosen for it.
    CarAvatarCosmetics painted = car.GenerateCarAvatarCosmetics();
    painted.SetAddon(CarAvatarSlot::SkinSlot, PaintOf(GetFeature<GarageFeature>()->GetSavedCarConfiguration(car)));
    _cars.back().Picture->Init(painted, button->_carContainer, {.Location = CarAvatarLocation::Small});
    const auto count = std::ranges::count(_cars, car.Rarity, [](const ListedCar& each) { return each.Car->Rarity; });
    (*group)->_countText->SetText(std::to_string(count));
}

// On a portrait screen the cars are in one row, without the headings for their rarity.
void MyCarsTabController::ArrangeList() {
    const bool isUpright = stage::Get<stage::Surface>().IsUpright();
    // One row scrolls sideways, and two columns scroll up and down.
    View()->_carSelector->SetAxes(isUpright, !isUpright);
    // Go back to the start, because an offset along the old axis means nothing on the new one.
    // ListCars comes here too, so a new car also takes the list back to its start.
    View()->_carSelector->Content()->SetAnchoredPosition({0, 0});
    for (const auto& group : _groups) {
        group->_head->SetActive(!isUpright);
        group->_container->SetConstraint(
            isUpright ? stage::GridConstraint::FixedRows : stage::GridConstraint::FixedColumns, isUpright ? 1 : 2);
    }
    // A tablet in portrait has room for three columns of extras.
    constexpr float NarrowestTablet = 0.65f;
    const auto& surface = stage::Get<stage::Surface>();
    // Width divided by height: 1536 by 2048 gives 0.75 and three columns, while 1080 by 1920 gives
    // about 0.56 and two. On a landscape screen there are two, whatever the shape.
    const float shape = static_cast<float>(surface.Width()) / static_cast<float>(surface.Height());
    for (auto* const extras : View()->_addons->FindAllInChildren<stage::GridLayout>())
        extras->SetConstraint(stage::GridConstraint::FixedColumns, isUpright && shape > NarrowestTablet ? 3 : 2);
}

void MyCarsTabController::ShowMarks() {
    const auto garage = GetFeature<GarageFeature>();
    // May be empty, and then no car gets the equipped mark.
    const auto driven = garage->GetCurrentCarCosmetics();
    for (const ListedCar& listed : _cars) {
        listed.Button->_selectedHighlight->SetActive(listed.Car == _cosmetics->CarCosmetics().Avatar);
        listed.Button->_equippedIndicator->SetActive(driven && listed.Car == driven->Avatar);
        listed.Button->_newIndicator->SetActive(garage->IsNew(*listed.Car));
    }
}

void MyCarsTabController::OnShowOwnedCar(const CarShopPackModel& pack) {
    // Load the car first, because the paint below goes on whichever car is loaded. If the pack has
    // no paint, the car keeps its saved one.
    _cosmetics->LoadCar(GetFeature<GarageFeature>()->GetSavedCarConfiguration(*pack.CarAvatar));
    if (!pack.Addon) return;
    ShowExtras(false);
    _cosmetics->SelectAddon(CarAvatarSlot::SkinSlot, pack.Addon);
}

// Brings the buttons, the note, the price and the marks in line with the tried-on car. It has to
// run after anything that can change the offer, not just after a new choice, so Drive and a failed
// purchase call it as well.
void MyCarsTabController::OnCosmeticsChanged() {
    const auto view = View();
    const auto garage = GetFeature<GarageFeature>();
    const CarAvatarCosmetics& wanted = _cosmetics->CarCosmetics();
    const GarageOffer offer = garage->OfferFor(wanted);
    view->_selectBtn->GetObject().SetActive(offer == GarageOffer::Drive);
    view->_buyBtn->GetObject().SetActive(offer == GarageOffer::Buy);
    // The note serves two offers: the car is already driven like this, or a trophy on it hasn't
    // been won.
    view->_note->GetObject().SetActive(offer == GarageOffer::Driven || offer == GarageOffer::NotWon);
    if (offer == GarageOffer::Driven) view->_note->SetText("Your current car");
    // The description of the missing trophy becomes the note. If two are missing, the later one in
    // the list replaces the text of the first.
    for (const auto& part : wanted.Addons())
        if (offer == GarageOffer::NotWon && part.Addon->IsTrophy && !garage->HasAddon(part.Addon->Hri))
            view->_note->SetText(part.Addon->Description);
    // The price is for the same parts that OnBuyClick puts into the popup.
    if (offer == GarageOffer::Buy)
        GetService<InventoryBingoService>()->Display(
            *GarageFeature::CalculateAddonsPrice(garage->GetAddonsForPurchase(wanted)), *view->PackageView);
    view->_description->SetText(wanted.Avatar->Description);
    // Looking at a car is enough to make it no longer new. Do this before ShowMarks, which asks
    // IsNew, so that the mark goes at once.
    garage->RemoveNewCarAdded(*wanted.Avatar);
    ShowMarks();
}

void MyCarsTabController::Drive(const CarAvatarCosmetics& car) {
    // The select button passes a reference to the cosmetics inside `_cosmetics`. The copy keeps
    // its value if the calls below change them.
    const CarAvatarCosmetics driven = car;
    GetFeature<GarageFeature>()->SaveCarConfiguration(driven);
    _cosmetics->UpdateEquippedCosmetics(driven);
    // Runs after the save, so that the offer and the equipped mark are worked out from the car as
    // it is driven now.
    OnCosmeticsChanged();
    GetSoundService()->LoadAndPlaySound("sfx_garage_toot");
    for (const ListedCar& listed : _cars) {
        if (listed.Car != driven.Avatar) continue;
        // The picture was made with the paint saved at that time, so give it the new one. The
        // other parts aren't shown in the list.
        listed.Picture->LoadAddon(CarAvatarSlot::SkinSlot, PaintOf(driven));
        // Make the tick pop up on this car's button.
        stage::RectTransform& tick = *listed.Button->_equippedIndicator->GetRect();
        // OutBack grows the tick a little beyond its full size before it settles at 1.
        tick.SetLocalScale({0.2f, 0.2f, 1});
        Tweens().Register(stage::Tween::Scale(tick, 1, 0.25f).SetEase(stage::Ease::OutBack), true);
    }
}

void MyCarsTabController::OnBuyClick() {
    const auto popup = GetControllerFactory()->Create<CarAddonPurchasePopupController>();
    // The popup may hand back fewer parts than it was given. BuyNext sorts that out at the end.
    popup->Init(GetFeature<GarageFeature>()->GetAddonsForPurchase(_cosmetics->CarCosmetics()),
        WhileAlive([this](const std::vector<const GameContentCarAddon*>& addons) {
            BuyNext({addons.begin(), addons.end()});
        }));
    GetPopupService()->Show(popup, PopupDisplayMode::OnTopShowPrevious);
}

// Buys the first part and, when that has succeeded, calls itself with the rest. For two parts it
// runs three times: the first two calls buy, and the third finds nothing left and drives the car.
// If the second purchase fails, the first part stays bought, but the car isn't saved.
void MyCarsTabController::BuyNext(std::deque<const GameContentCarAddon*> addons) {
    // The player may have decided not to buy some of the parts. When the others are bought, put back what the car had
    // before in place of the unpaid parts.
    if (addons.empty())
        return Drive(
            GetFeature<GarageFeature>()->WithoutUnpaid(_cosmetics->CarCosmetics(), _cosmetics->OriginalCarCosmetics()));
    // Each part in the queue must have a pack. The pack doesn't belong to the queue, so the
    // reference still holds after pop_front.
    const GameContentShopPack& pack = *addons.front()->ShopPack;
    addons.pop_front();
    // The callback takes its own copy of the remaining parts, because this call may have returned
    // long before the purchase ends.
    const auto onPurchase = WhileAlive([this, addons](PurchaseResult& result) {
        if (const auto addon = result.TakeReward()) {
            // Hand the part over before going on, so that WithoutUnpaid runs after all bought
            // parts have been deposited.
            addon->Deposit();
            return BuyNext(addons);
        }
        Debugger::Log("[Controller][Garage] Error occured while purchasing car addons", result.ToString());
        const auto popup = GetControllerFactory()->Create<GenericInfoPopupController>();
        popup->Init("AddonPurchaseFailedPopup");
        GetPopupService()->Show(popup, PopupDisplayMode::OnTopShowPrevious);
        // Show the price of the parts that are still to be bought.
        OnCosmeticsChanged();
    });
    GetFeature<ShopFeature>()->Buy(pack, View(), onPurchase, {});
}

void MyCarsTabController::ShowTab() {
    BaseTabController::ShowTab();
    // Make the buttons pop up one after the other. Leave out those further down, which the player can't see yet.
    constexpr std::size_t InSight = 10;
    // Each button starts 0.04 later than the one before, so the tenth waits 0.36. From the
    // eleventh on, the buttons keep their size. The order is that of `_cars`, where a car added
    // later comes last even if it is rarer.
    for (std::size_t i = 0; i < std::min(_cars.size(), InSight); ++i) {
        stage::RectTransform& button = *_cars[i].Button->GetRect();
        button.SetLocalScale({0, 0, 1});
        Tweens().Register(
            stage::Tween::Scale(button, 1, 0.25f).SetEase(stage::Ease::OutBack).SetDelay(static_cast<float>(i) * 0.04f),
            true);
    }
    ShowTutorial();
}

void MyCarsTabController::ShowTutorial() {
    const auto garage = GetFeature<GarageFeature>();
    const auto guides = GetFeature<TooltipFeature>();
    const auto car = garage->TryGetCosmeticsByCarHri(garage->GetTutorialCarId());
    // The guide needs a tab that has been set up, and a tutorial car that the player owns.
    // `_pendingTutorial` is never set back, so reopening the tab doesn't load the tutorial car
    // over the player's choice again.
    if (!_cosmetics || !car || !guides->CheckShowTooltip("garage_mycars") || _pendingTutorial ||
        !garage->HasCar(car->Avatar->Hri))
        return;
    _pendingTutorial = true;
    // Select the tutorial car first, so that the drive button the guide points at is about this
    // car.
    _cosmetics->LoadCar(garage->GetSavedCarConfiguration(*car->Avatar));
    const auto view = View();
    // If the player drives this car already, there is no need to point at the button. The other
    // two guides are asked for either way.
    if (garage->GetCurrentCarCosmetics()->Avatar != car->Avatar)
        guides->ShowTooltip({.TooltipId = "garage_mycars",
            .UseArrow = true,
            .Priority = 7,
            .HighlightedElements = {view->_selectBtn->GetRect()}});
    guides->ShowTooltip({.TooltipId = "garage_mycars_browse_more_cars",
        .UseArrow = true,
        .Priority = 6,
        .HighlightedElements = {view->CarshopButton},
        .GhostGuide = true});
    guides->ShowTooltip({.TooltipId = "garage_mycars_browse_collection",
        .UseArrow = true,
        .Priority = 4,
        .HighlightedElements = {view->_carSelector->GetRect()},
        .GhostGuide = true});
}

}  // namespace Engine
