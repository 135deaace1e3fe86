/*
 * Lets the player try parts and paints on a car. Two sets of cosmetics drive it: _original is what
 * the car wears, and _cosmetics is what is being tried on. Row buttons, switches and the selectors
 * at the car's empty slots all lead to SelectAddon, which changes _cosmetics, updates the car on
 * the screen, refreshes the buttons and raises OnCosmeticsChanged. LoadCar replaces the car and
 * rebuilds the choices, while UpdateEquippedCosmetics takes over newly worn parts without a new
 * car.
 */
#include "game/garage/car_cosmetics.h"

#include <algorithm>

#include "framework/assets/asset_bundles_service.h"
#include "framework/ui/ignoring_double_taps.h"
#include "framework/ui/into_image.h"
#include "framework/ui/lists/copies.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/shown.h"
#include "game/cars/car_avatar.h"
#include "game/cars/car_avatar_view.h"
#include "game/cars/garage_feature.h"
#include "game/catalogue/car.h"
#include "game/catalogue/shop_pack.h"
#include "game/garage/car_cosmetics_view.h"
#include "game/inventory/inventory_bingo_service.h"
#include "stage/screen/surface.h"

namespace Engine {

STAGE_REGISTER(CarAddonButtonView);
STAGE_REGISTER(MyCarAddonMarkerView);
STAGE_REGISTER(CarAddonSlotView);
REGISTER_SCREEN(CarCosmeticsView, CarCosmeticsController);

namespace {

std::string NameOfSlot(const std::string& slotId) {
    if (slotId == CarAvatarSlot::WheelsSlot) return "Wheels";
    if (slotId == CarAvatarSlot::FlagSlot) return "Flag";
    if (slotId == CarAvatarSlot::ParticlesSlot) return "Trail";
    // A slot without a name of its own here is shown by its id.
    return slotId;
}

}  // namespace

void CarAddonButtonView::Show(const GameContentCarAddon& addon) {
    GetObject().SetName(addon.Hri);
    if (_name) _name->SetText(addon.Name);
    // The exchange stores the new name and returns the previous one. Refresh calls this for each
    // switch every time, and an unchanged icon isn't requested again.
    if (std::exchange(_shownIcon, addon.IconAssetName()) == addon.IconAssetName()) return;
    // Show only the icon that was requested last: icons may arrive in any order.
    GetAssetBundlesService()->LoadAsset<stage::Sprite>(
        addon.IconAssetName(), WhileAlive([this, name = addon.IconAssetName()](const auto& icon) {
            if (_shownIcon == name) IntoImage(_icon)(icon);
        }));
}

void CarAddonButtonView::SetState(bool isChosen, bool isWorn, const pellavo::Items* price, bool isLocked) {
    SetShown(_chosen, isChosen);
    SetShown(_worn, isWorn);
    SetShown(_lock, isLocked);
    if (!_priceTag) return;
    _priceTag->SetActive(price != nullptr);
    // Prices are compared by address, so the tag is drawn again only for another Items object. A
    // null price hides the tag but leaves _shownPrice alone, and the same price can return without
    // being redrawn.
    if (price && std::exchange(_shownPrice, price) != price)
        GetService<InventoryBingoService>()->Display(*price, *_price);
}

void MyCarAddonMarkerView::SetOnOff(bool isOn) {
    _onState->SetActive(isOn);
    _offState->SetActive(!isOn);
}

void CarCosmeticsController::Init(
    CarCosmeticsView& view, const CarAvatarCosmetics& car, bool isPreview, std::function<void()> onShown) {
    _isPreview = isPreview;
    _onShown = std::move(onShown);
    Initialize(view);
    // LoadCar comes last: it needs the view, reads _isPreview when it builds the choices, and may
    // lead to the call of _onShown.
    LoadCar(car);
}

void CarCosmeticsController::OnViewLoaded() {
    const auto view = View();
    // These objects are the originals that ShowCopy copies. They stay hidden, and all but the
    // paint button may be missing from a layout.
    view->_skin->GetObject().Hide();
    if (view->_slot) view->_slot->GetObject().Hide();
    if (view->_switchButton) view->_switchButton->GetObject().Hide();
    if (view->_selector) view->_selector->GetObject().Hide();
}

void CarCosmeticsController::LoadCar(const CarAvatarCosmetics& car) {
    // Only the car itself is compared. The same car with other parts changes nothing here;
    // UpdateEquippedCosmetics is for that.
    if (_cosmetics && _cosmetics->Avatar == car.Avatar) return;
    _cosmetics = _original = car;
    RollIn();
    ShowChoices();
    const auto view = View();
    if (view->_title) view->_title->SetText(car.Avatar->Name);
    if (view->_rarity) view->_rarity->Show(car.Avatar->Rarity);
    Refresh();
    OnCosmeticsChanged.Raise();
}

// The new car comes from the left, while the previous one leaves to the right.
void CarCosmeticsController::RollIn() {
    stage::Object& container = View()->_carContainer->GetObject();
    // A container 500 wide gives a way of 800. The place is as large as the container, so at
    // either end of the way it lies completely outside.
    const float way = View()->_carContainer->Width() * 1.6f, seconds = View()->_rollTime;
    const bool isFirst = !_car;
    CloseSelector();
    // These subscriptions belong to the markers of the car that leaves. They must end before
    // WatchMarkers adds those of the new one.
    _markers.End();
    if (_car) {
        if (_car->View()) _car->View()->EnableAddonMarkers(false);
        _car->PlayAnimation(CarAvatarAnimation::street);
        Tweens()
            .Register(stage::Tween::MoveAnchoredX(_carPlace, way, seconds).SetEase(stage::Ease::InQuad), true)
            .OnComplete([car = _car, place = _carPlace] {
                // The callback holds the old car and its place, because _car and _carPlace are
                // about to point to the new ones.
                car->Dispose();
                if (place) place->Destroy();
            });
    }
    _carPlace = &stage::Object::Create("CarPlace", &container);
    stage::RectTransform& place = *_carPlace->GetRect();
    place.SetSize(View()->_carContainer->Size());
    if (!isFirst) place.SetAnchoredPosition({-way, 0});
    _car = Create<CarAvatarController>();
    // The car keeps this function in its options, so a shared pointer in it would make the car
    // keep itself alive. The weak one also covers a car that has gone before it could be shown.
    const auto arrive = [this, place = _carPlace, isFirst, seconds, car = std::weak_ptr(_car)] {
        if (const auto shown = car.lock(); shown && shown->View()) WatchMarkers(*shown->View());
        // The exchange empties _onShown, so only the first car to be shown calls it.
        if (const auto onShown = std::exchange(_onShown, {})) onShown();
        if (isFirst || !place) return;
        // The way in starts only when the car is shown, so a slow load doesn't move an empty
        // place.
        Tweens()
            .Register(stage::Tween::MoveAnchoredX(place, 0, seconds).SetEase(stage::Ease::OutQuad), true)
            .OnComplete([car] {
                // Another car may have replaced this one on its way, in which case there is
                // nothing to bring to rest.
                if (const auto arrived = car.lock(); arrived && !arrived->IsDisposed())
                    arrived->PlayAnimation(CarAvatarAnimation::idle);
            });
    };
    _car->Init(*_cosmetics, &place,
        {.Animation = isFirst ? CarAvatarAnimation::idle : CarAvatarAnimation::street,
            .Location = CarAvatarLocation::MyRides,
            .OnShown = arrive});
}

stage::Ref<CarAddonButtonView> CarCosmeticsController::AddChoice(
    const std::string& slotId, const GameContentCarAddon& addon, const CarAddonButtonView& original) {
    const auto assets = GetAssetBundlesService();
    // A part whose model or icon doesn't exist isn't offered at all, and callers get an empty
    // reference.
    if (!assets->AssetExists(addon.AssetName) || !assets->AssetExists(addon.IconAssetName())) return {};
    auto button = ShowCopy(original);
    button->Show(addon);
    _clicks +=
        button->_button->OnClick.Subscribe(IgnoringDoubleTaps([this, slotId, &addon] { OnClick(slotId, addon); }));
    _choices.push_back({slotId, &addon, button});
    return button;
}

CarAddonSlotView& CarCosmeticsController::AddSlot(const CarAvatarSlot& slot) {
    const auto row = ShowCopy(*View()->_slot);
    row->_title->SetText(NameOfSlot(slot.Id));
    // The part button in the copied row is itself an original for AddChoice, and the remove button
    // is for callers that need it, such as the row of effects.
    row->_part->GetObject().Hide();
    row->_remove->GetObject().Hide();
    _slots.push_back(row);
    for (const auto* const addon : slot.Addons) AddChoice(slot.Id, *addon, *row->_part);
    return *row;
}

void CarCosmeticsController::AddSwitch(const CarAvatarSlot& slot) {
    // Refresh shows the first part of a slot when none is chosen, so a slot without parts must not
    // get a switch.
    if (!View()->_switchButton || slot.Addons.empty()) return;
    const auto button = ShowCopy(*View()->_switchButton);
    _clicks += button->_button->OnClick.Subscribe(IgnoringDoubleTaps([this, &slot] { OnSwitch(slot); }));
    _switches.emplace_back(&slot, button);
}

void CarCosmeticsController::ShowChoices() {
    const auto remove = [](const auto& view) {
        view->GetObject().Hide();
        view->GetObject().Destroy();
    };
    _clicks.End();
    // Buttons in a closed popup or selector may be gone already, so each is checked.
    for (const Choice& choice : std::exchange(_choices, {}))
        if (choice.Button) remove(choice.Button);
    for (const auto& slot : std::exchange(_slots, {})) remove(slot);
    for (const auto& [slot, button] : std::exchange(_switches, {})) remove(button);

    const GameContentCarAvatar& car = *_cosmetics->Avatar;
    if (const auto* const skins = car.GetSkins())
        for (const auto* const skin : skins->Addons) AddChoice(skins->Id, *skin, *View()->_skin);
    // A preview offers the paints and nothing else.
    if (_isPreview || !View()->_slot) return;
    for (const auto* const slot : car.GetAttachmentSlots()) {
        AddSlot(*slot);
        AddSwitch(*slot);
    }
    // Effects belong to a slot that is shared by all cars, so they aren't among the attachment
    // slots above.
    const auto* const effects = GetFeature<GarageFeature>()->GetGlobalSlot(CarAvatarSlot::ParticlesSlot);
    if (!effects) return;
    _noEffect = AddSlot(*effects)._remove;
    _noEffect->GetObject().Show();
    _clicks += _noEffect->_button->OnClick.Subscribe([this] { SelectAddon(CarAvatarSlot::ParticlesSlot, nullptr); });
}

void CarCosmeticsController::Refresh() {
    const auto garage = GetFeature<GarageFeature>();
    // Selectors and popups take their buttons with them when they close, but the entries stay
    // until they are dropped here.
    std::erase_if(_choices, [](const Choice& choice) { return !choice.Button; });
    for (const Choice& choice : _choices) {
        const bool isHis = garage->HasAddon(choice.Addon->Hri);
        // A price is shown only for a part that the player doesn't have and that costs something.
        // While the player wears wheels A and tries on wheels B from the shop, A is marked as
        // worn, and B as chosen with its price.
        const bool isSold = !_isPreview && !isHis && choice.Addon->Price();
        choice.Button->SetState(_cosmetics->GetAddon(choice.SlotId) == choice.Addon,
            !_isPreview && _original->GetAddon(choice.SlotId) == choice.Addon,
            isSold ? &choice.Addon->ShopPack->PriceItems() : nullptr, !_isPreview && !isHis && choice.Addon->IsTrophy);
    }
    bool isAnyUsable = false;
    for (const auto& [slot, button] : _switches) {
        const auto* const chosen = _cosmetics->GetAddon(slot->Id);
        // An empty slot shows its first part as a sample, and the state below marks it as not
        // chosen.
        button->Show(chosen ? *chosen : *slot->Addons.front());
        button->GetObject().SetName("Next " + slot->Id);
        button->SetState(chosen != nullptr, false, nullptr, false);
        const bool isUsable = std::ranges::any_of(slot->Addons, [&](const GameContentCarAddon* addon) {
            // A part is usable when the player has it, or when it is neither sold nor a trophy. A
            // slot with just an unowned trophy and an unpaid part turns its marker off.
            return garage->HasAddon(addon->Hri) || (!addon->Price() && !addon->IsTrophy);
        });
        if (button->_marker) button->_marker->SetOnOff(isUsable);
        isAnyUsable = isAnyUsable || isUsable;
    }
    SetShown(View()->_noAddonsNotice, !isAnyUsable);
    if (_noEffect) _noEffect->SetState(!_cosmetics->GetAddon(CarAvatarSlot::ParticlesSlot), false, nullptr, false);
}

void CarCosmeticsController::SelectAddon(const std::string& slotId, const GameContentCarAddon* addon) {
    // A car always has a paint, so a paint can be replaced but not removed.
    if (!addon && slotId == CarAvatarSlot::SkinSlot) return;
    _cosmetics->SetAddon(slotId, addon);
    _car->LoadAddon(slotId, addon);
    Refresh();
    // Raised last, so that listeners find the cosmetics, the car and the buttons up to date.
    OnCosmeticsChanged.Raise();
}

void CarCosmeticsController::OnClick(const std::string& slotId, const GameContentCarAddon& addon) {
    // A second press on a part takes it off. Effects are an exception, because a separate button takes them off. Paints
    // can only be replaced.
    const bool comesOff = _cosmetics->GetAddon(slotId) == &addon && slotId != CarAvatarSlot::ParticlesSlot;
    // For a paint that is already chosen this passes null, which SelectAddon ignores, so the press
    // has no effect.
    SelectAddon(slotId, comesOff ? nullptr : &addon);
}

void CarCosmeticsController::OnSwitch(const CarAvatarSlot& slot) {
    const auto current = std::ranges::find(slot.Addons, _cosmetics->GetAddon(slot.Id));
    // With parts A and B, presses lead from nothing to A, to B and back to nothing. An empty slot
    // isn't found in the list, which is why the search ends at end() and the round starts at the
    // first part.
    const auto next = current == slot.Addons.end() ? slot.Addons.begin() : current + 1;
    SelectAddon(slot.Id, next == slot.Addons.end() ? nullptr : *next);
}

// The empty slots of the car

void CarCosmeticsController::EnableAddonMarkers(bool isEnabled) {
    // The wish is remembered, because the car may not have loaded yet. WatchMarkers applies it
    // when the car is shown.
    _hasMarkers = isEnabled;
    CloseSelector();
    if (_car && _car->View()) _car->View()->EnableAddonMarkers(isEnabled);
}

void CarCosmeticsController::WatchMarkers(CarAvatarView& car) {
    for (const CarViewAddonSlot& slot : car.Addons())
        if (slot.Marker)
            // Don't capture a shared pointer to this controller: the subscription would keep the controller alive.
            _markers += slot.Marker->OnClick.Subscribe(
                [this, slotId = slot.SlotId, marker = slot.Marker] { OfferAddons(slotId, *marker->GetRect()); });
    car.EnableAddonMarkers(_hasMarkers);
}

void CarCosmeticsController::OfferAddons(const std::string& slotId, const stage::RectTransform& marker) {
    // The parts are collected before any button is made, because AddChoice adds to _choices. A
    // part can be in there twice, from its row and from an open selector, so duplicates are left
    // out.
    std::vector<const GameContentCarAddon*> addons;
    for (const Choice& choice : _choices)
        if (choice.SlotId == slotId && std::ranges::find(addons, choice.Addon) == addons.end())
            addons.push_back(choice.Addon);
    const auto view = View();
    const auto fill = [this, slotId, addons](auto& selector, const CarAddonButtonView& original) {
        // These parts come from _choices, so they have passed the asset check in AddChoice before,
        // and a button is expected for each.
        for (const auto* const addon : addons) selector.AddAddonButton(*AddChoice(slotId, *addon, original));
        Refresh();
    };
    if (stage::Get<stage::Surface>().IsUpright()) {
        const auto popup = GetControllerFactory()->Create<CarAddonSelectPopupController>();
        popup->Init(WhileAlive([fill, view](CarAddonSelectPopupView& selector) { fill(selector, *view->_skin); }));
        return GetPopupService()->Show(popup, PopupDisplayMode::OnTopShowPrevious);
    }
    CloseSelector();
    _selector = ShowCopy(*view->_selector);
    // Init has to come before fill, because the buttons subscribe to the closing function that
    // Init stores.
    _selector->Init(*view->GetRect(), marker, WhileAlive([this] { CloseSelector(); }));
    fill(*_selector, *view->_slot->_part);
}

void CarCosmeticsController::CloseSelector() {
    if (!_selector) return;
    _selector->GetObject().Hide();
    _selector->GetObject().Destroy();
    _selector = {};
}

void CarCosmeticsController::UpdateEquippedCosmetics(const CarAvatarCosmetics& car) {
    for (const char* const slotId :
        {CarAvatarSlot::SkinSlot, CarAvatarSlot::WheelsSlot, CarAvatarSlot::FlagSlot, CarAvatarSlot::ParticlesSlot})
        if (car.GetAddon(slotId) != _cosmetics->GetAddon(slotId)) _car->LoadAddon(slotId, car.GetAddon(slotId));
    _cosmetics = _original = car;
    Refresh();
}

}  // namespace Engine

namespace stage {

STAGE_COMPILE(Engine::CarCosmeticsView);

}  // namespace stage
