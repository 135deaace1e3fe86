/*
 * Keeps what the player drives, owns and can buy in the garage. The server's answer to Init fills
 * `_cosmetics`; SaveCarConfiguration changes it locally and then informs the server, and most
 * questions about looks are answered from it together with the catalogue and the inventory. Looks
 * travel as SharedCosmetics and are turned into CarAvatarCosmetics by FromSharedCosmetics.
 * InitCategories separately fills the shop's shelves, on which TryGetCarAvatarShopPack and the
 * purchase tutorial depend. Screens learn of changes through the events raised here.
 */
#include "game/cars/garage_feature.h"

#include <algorithm>

#include "content/gcGarageConfig.pb.h"
#include "content/gcMain.pb.h"
#include "framework/core/action_service.h"
#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "framework/ui/popups/popup_service.h"
#include "game/cars/car_items.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/package.h"
#include "game/catalogue/shop_pack.h"
#include "game/guide/tooltip_feature.h"
#include "game/guide/tutorial_feature.h"
#include "game/inventory/item_kinds.h"
#include "game/payments/shop_model.h"
#include "game/session/bingo_actions.h"
#include "protocol/bundles/items.h"
#include "protocol/cmdDataGarageFetchCosmetics.pb.h"
#include "protocol/cmdDataGarageUpdateCosmetics.pb.h"
#include "protocol/cmdDataShopGet.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

namespace {

CarShopPackType TypeOf(const PackModel& pack) {
    const auto& props = pack.SegmentedShopPackMetaData->displayprops();
    const bool isWide = props.width() == 2, isHigh = props.height() == 2;
    if (isWide && isHigh) return CarShopPackType::Big;
    if (isWide && props.height() == 1) return CarShopPackType::Wide;
    // Sizes other than 2x2, 2x1 and 1x2 count as Small, including unusual ones such as 3x1.
    return isHigh && props.width() == 1 ? CarShopPackType::Tall : CarShopPackType::Small;
}

}  // namespace

CarShopPackModel::CarShopPackModel(
    std::shared_ptr<const Engine::PackModel> pack, const GameContentCarAvatar& car, const GameContentCarAddon* addon)
    : PackModel(std::move(pack)), Type(TypeOf(*PackModel)), CarAvatar(&car), Addon(addon) {
    const auto& sales = PackModel->SegmentedShopPackMetaData->sales();
    // If a pack is in several sales, the first one counts. The pointer leads into the data of
    // `PackModel`, which this object keeps alive.
    Sale = sales.empty() ? nullptr : &sales[0];
}

const pellavo::Items& CarShopPackModel::Price() const { return PackModel->ShopPack->PriceItems(); }

int CarShopPackModel::OriginalPrice() const {
    return PackModel->SegmentedShopPackMetaData->displayprops().originalprice();
}

void GarageFeature::Initialize() {
    // An empty answer stands in until Init has the real one, so that the other methods can read
    // `_cosmetics` without a null check.
    _cosmetics = std::make_shared<pellavo::GarageFetchCosmeticsResponse>();
    GetService<IActionService>()->BindAction(
        BingoActions::showGaragePopup, [this](const ResultCallback& done) { ShowGaragePopup(done); });
    Keep(GetFeature<CarAvatarItemFeature>()->OnItemAdded.Subscribe(
        [this](const pellavo::Item& item) { OnCarAvatarItemAdded(item); }));
    Keep(GetFeature<CarAddonFeature>()->OnItemAdded.Subscribe([this](const pellavo::Item& item) {
        const auto& addons = GetFeature<GameContentFeature>()->GetGameContentModel().CarAddons;
        if (const auto* const addon = addons.Find(item.id())) OnCarAddonAdded.Raise(*addon);
    }));
}

void GarageFeature::Init(ResultCallback onComplete) {
    // Init can run again. Without clearing, the slots would list their parts twice.
    _globalSlots.clear();
    for (const auto& [hri, addon] : GetFeature<GameContentFeature>()->GetGameContentModel().CarAddons) {
        if (!addon->IsGlobal) continue;
        // The first part of a slot creates the slot, and later ones join it.
        CarAvatarSlot& slot = _globalSlots[addon->GlobalSlotId];
        slot.Id = addon->GlobalSlotId;
        slot.Addons.push_back(addon);
    }
    GetSocketService()->Emit<pellavo::GarageFetchCosmeticsResponse>(pellavo::GarageFetchCosmeticsRequest(),
        InAnyCase([this, onComplete = std::move(onComplete)](const auto& answer) {
            // If the request fails, the earlier cosmetics stay in use and no event is raised, but
            // `onComplete` still receives the failure. After a success, listeners are told before
            // `onComplete` runs.
            if (answer.Success()) *_cosmetics = answer.Data();
            else Debugger::LogError("[Feature][Garage] Error fetching garage cosmetics");
            if (answer.Success()) OnCosmeticsUpdated.Raise();
            onComplete(answer);
        }));
}

void GarageFeature::OnCarAvatarItemAdded(const pellavo::Item& item) {
    const auto* const car = GetFeature<GameContentFeature>()->GetGameContentModel().CarAvatars.Find(item.id());
    if (!car) return;
    // The car is put on the list before the events, so that listeners already get the new count
    // and IsNew returns true for it.
    _newCarsAdded.push_back(car);
    OnNewCarsAddedCountUpdated.Raise(NewCarsAddedCount());
    OnCarAvatarAdded.Raise(*car);
}

// The default car counts as owned even if the inventory has no entry for it.
bool GarageFeature::HasCar(const std::string& carAvatarId) const {
    return carAvatarId == _cosmetics->defaultcaravatar() ||
           GetFeature<CarAvatarItemFeature>()->GetAmount(carAvatarId) > 0;
}

bool GarageFeature::HasAddon(const std::string& carAddonId) const {
    return GetFeature<CarAddonFeature>()->GetAmount(carAddonId) > 0;
}

std::vector<const GameContentCarAvatar*> GarageFeature::GetOwnedCarAvatars() const {
    const auto& known = GetFeature<GameContentFeature>()->GetGameContentModel().CarAvatars;
    std::vector<const GameContentCarAvatar*> cars;
    // The default car comes first, which makes it the choice of GetFirstCarCosmetics. The search
    // in the loop below keeps it from appearing twice if the inventory contains it as well.
    if (const auto* const first = known.Find(_cosmetics->defaultcaravatar())) cars.push_back(first);
    for (const auto& [hri, amount] : GetFeature<CarAvatarItemFeature>()->Inventory())
        if (const auto* const car = known.Find(hri); car && amount > 0 && std::ranges::find(cars, car) == cars.end())
            cars.push_back(car);
    return cars;
}

std::optional<CarAvatarCosmetics> GarageFeature::GetCurrentCarCosmetics() const {
    auto equipped = FromSharedCosmetics(_cosmetics->equippedcosmetics());
    // Falls back if the equipped car isn't in the catalogue.
    return equipped ? std::move(equipped) : GetFirstCarCosmetics();
}

std::optional<CarAvatarCosmetics> GarageFeature::GetFirstCarCosmetics() const {
    if (const auto own = GetOwnedCarAvatars(); !own.empty()) return own.front()->GenerateCarAvatarCosmetics();
    // A player who owns no known car gets the first car of the catalogue. The result is nullopt
    // only if the catalogue has no cars.
    const auto& cars = GetFeature<GameContentFeature>()->GetGameContentModel().CarAvatars;
    return cars.IsEmpty() ? std::nullopt : std::optional(cars.begin()->second->GenerateCarAvatarCosmetics());
}

std::optional<CarAvatarCosmetics> GarageFeature::TryGetCosmeticsByCarHri(const std::string& hri) const {
    const auto* const car = GetFeature<GameContentFeature>()->GetGameContentModel().CarAvatars.Find(hri);
    return car ? std::optional(car->GenerateCarAvatarCosmetics()) : std::nullopt;
}

std::optional<CarAvatarCosmetics> GarageFeature::FromSharedCosmetics(const pellavo::SharedCosmetics& shared) const {
    auto cosmetics = TryGetCosmeticsByCarHri(shared.caravatar());
    if (!cosmetics) return std::nullopt;
    const auto& addons = GetFeature<GameContentFeature>()->GetGameContentModel().CarAddons;
    // The parts are laid over the car's standard look. If the catalogue doesn't know a part, its
    // slot keeps the standard one.
    for (const auto& slot : shared.slots())
        if (const auto* const addon = addons.Find(slot.caraddon())) cosmetics->SetAddon(slot.id(), addon);
    return cosmetics;
}

CarAvatarCosmetics GarageFeature::GetSavedCarConfiguration(const GameContentCarAvatar& car) const {
    // The equipped look takes precedence over a saved one for the same car. A car that was neither
    // equipped nor saved gets its standard look.
    if (const auto equipped = GetCurrentCarCosmetics(); equipped && equipped->Avatar->Hri == car.Hri) return *equipped;
    for (const auto& saved : _cosmetics->savedcosmetics())
        if (saved.caravatar() == car.Hri) return FromSharedCosmetics(saved).value_or(car.GenerateCarAvatarCosmetics());
    return car.GenerateCarAvatarCosmetics();
}

// Changes the local data first and doesn't wait for the server, so screens show the new look
// immediately. If the server refuses, this is just logged, and the local change stays.
void GarageFeature::SaveCarConfiguration(const CarAvatarCosmetics& car) {
    const pellavo::SharedCosmetics shared = car.ToSharedCosmetics();
    *_cosmetics->mutable_equippedcosmetics() = shared;
    auto& saved = *_cosmetics->mutable_savedcosmetics();
    // There is one saved look per car: an existing entry is overwritten, and a car saved for the
    // first time gets a new one.
    const auto before = std::ranges::find(saved, shared.caravatar(), [](const auto& each) { return each.caravatar(); });
    *(before == saved.end() ? saved.Add() : &*before) = shared;
    pellavo::GarageUpdateCosmeticsRequest request;
    *request.mutable_equippedcosmetics() = shared;
    _choices.Emit<pellavo::GarageUpdateCosmeticsResponse>(*this, request, [](const auto& answer) {
        if (answer.Failed()) Debugger::Log("Error saving car cosmetics");
    });
    OnCosmeticsUpdated.Raise();
}

// The pointer leads into `_globalSlots` and is valid until Init runs again.
const CarAvatarSlot* GarageFeature::GetGlobalSlot(const std::string& slotId) const {
    const auto found = _globalSlots.find(slotId);
    return found == _globalSlots.end() ? nullptr : &found->second;
}

// The order of the checks decides: a look with a trophy that the player hasn't won is NotWon, even
// if other parts of it could be bought. Drive and Driven come into question when nothing is left
// to win or buy.
GarageOffer GarageFeature::OfferFor(const CarAvatarCosmetics& wanted) const {
    for (const auto& part : wanted.Addons())
        if (part.Addon->IsTrophy && !HasAddon(part.Addon->Hri)) return GarageOffer::NotWon;
    if (!GetAddonsForPurchase(wanted).empty()) return GarageOffer::Buy;
    const auto driven = GetCurrentCarCosmetics();
    const bool isDriven = driven && driven->Avatar->Hri == wanted.Avatar->Hri && driven->IsEqualTo(wanted);
    return isDriven ? GarageOffer::Driven : GarageOffer::Drive;
}

CarAvatarCosmetics GarageFeature::WithoutUnpaid(CarAvatarCosmetics wanted, const CarAvatarCosmetics& before) const {
    for (const auto& part : wanted.Addons()) {
        if (MayWear(*part.Addon)) continue;
        const auto* const last = before.GetAddon(part.SlotId);
        const bool isSkin = part.SlotId == CarAvatarSlot::SkinSlot;
        // Tries the part worn before, then the standard paint for the skin slot, and otherwise
        // null. Example: an unpaid paint gives way to the earlier paint if the player may wear
        // that one, while unpaid wheels with nothing before them leave null.
        wanted.SetAddon(part.SlotId, last && MayWear(*last) ? last : isSkin ? wanted.Avatar->DefaultSkin() : nullptr);
    }
    return wanted;
}

std::vector<const GameContentCarAddon*> GarageFeature::GetAddonsForPurchase(const CarAvatarCosmetics& desired) const {
    std::vector<const GameContentCarAddon*> addons;
    for (const auto& part : desired.Addons())
        if (part.Addon->Price() && !HasAddon(part.Addon->Hri)) addons.push_back(part.Addon);
    return addons;
}

std::shared_ptr<const pellavo::Items> GarageFeature::CalculateAddonsPrice(
    const std::vector<const GameContentCarAddon*>& addons) {
    if (addons.empty()) return nullptr;
    std::vector<const pellavo::Items*> prices;
    // Each part must have a ShopPack, since it is used unchecked.
    for (const auto* const addon : addons) prices.push_back(&addon->ShopPack->PriceItems());
    const auto sum = std::make_shared<pellavo::Items>(pellavo::Join(prices));
    // Works on the joined copy, so the prices in the shop packs stay as they are.
    pellavo::Aggregate(*sum->mutable_container()->mutable_currencies());
    return sum;
}

void GarageFeature::InitCategories(std::vector<CarShopCategoryData> categories) {
    const GameContentModel& content = GetFeature<GameContentFeature>()->GetGameContentModel();
    _categories = std::move(categories);
    for (CarShopCategoryData& category : _categories) {
        for (const auto& pack : category.Model->Packs) {
            const auto& goods = pack->ShopPack->Package->Items;
            const auto addons = EntriesOf<pellavo::Item>(goods, ItemType::CarAddon);
            const auto cars = EntriesOf<pellavo::Item>(goods, ItemType::CarAvatar);
            // The first part in the pack decides, even if the pack also contains a car. The pack
            // then belongs to the part's parent car. Only a pack without parts is sold as a car.
            const auto* const addon = addons.empty() ? nullptr : content.CarAddons.Find(addons.front().id());
            const auto* const car = !addons.empty() ? addon ? addon->ParentCarAvatar : nullptr
                                    : cars.empty()  ? nullptr
                                                    : content.CarAvatars.Find(cars.front().id());
            // Packs for which no car was found don't appear on the shelf: those with an unknown
            // part or car, with a part that has no parent car, or with neither kind of item.
            if (car) category.Packs.push_back(std::make_shared<CarShopPackModel>(pack, *car, addon));
        }
    }
    OnCategoriesUpdated.Raise();
}

std::shared_ptr<const CarShopPackModel> GarageFeature::TryGetCarAvatarShopPack(const std::string& hri) const {
    for (const CarShopCategoryData& category : _categories)
        for (const auto& pack : category.Packs)
            if (!pack->Addon && pack->CarAvatar->Hri == hri) return pack;
    return nullptr;
}

bool GarageFeature::IsNew(const GameContentCarAvatar& car) const {
    // Compares addresses, so `car` must be the catalogue's own object and not a copy.
    return std::ranges::find(_newCarsAdded, &car) != _newCarsAdded.end();
}

void GarageFeature::RemoveNewCarAdded(const GameContentCarAvatar& car) {
    // The event is raised only if the car was on the list, so repeated calls cause no needless
    // updates.
    if (std::erase(_newCarsAdded, &car) > 0) OnNewCarsAddedCountUpdated.Raise(NewCarsAddedCount());
}

const GameContentShopPack* GarageFeature::TryGetTutorialCarShopPack() const {
    const auto content = GetFeature<GameContentFeature>();
    return content->GetGameContentModel().ShopPacksByHri.Find(content->GameContent().garage().ftueshoppack());
}

std::string GarageFeature::GetTutorialCarId() const {
    const auto* const pack = TryGetTutorialCarShopPack();
    const auto cars =
        pack ? EntriesOf<pellavo::Item>(pack->Package->Items, ItemType::CarAvatar) : std::vector<pellavo::Item>();
    return cars.empty() ? std::string() : cars.front().id();
}

bool GarageFeature::CanShowPurchaseTutorial() const {
    const std::string car = GetTutorialCarId();
    // The car must be known, not yet owned, and on a shelf. Until InitCategories has run there are
    // no shelves, and the answer is false.
    return !car.empty() && !HasCar(car) && TryGetCarAvatarShopPack(car);
}

bool GarageFeature::CanShowGarageLobbyTooltip() const {
    // While the tutorial locks the screen, CheckShowTooltip isn't called at all.
    return !GetFeature<TutorialFeature>()->IsTutorialUILock() &&
           GetFeature<TooltipFeature>()->CheckShowTooltip("garage_lobby");
}

void GarageFeature::ShowGaragePopup(ResultCallback onComplete) const {
    GetPopupService()->Show(MakeGaragePopup(), PopupDisplayMode::Regular, std::move(onComplete),
        PopupOptions{.IsBlockerTransparent = true});
}

void GarageFeature::ShowPurchasedCar(const pellavo::Items& items, int priority, std::function<void()> onCurtain) const {
    const auto& known = GetFeature<GameContentFeature>()->GetGameContentModel().CarAvatars;
    for (const auto& item : EntriesOf<pellavo::Item>(items, ItemType::CarAvatar)) {
        const auto* const car = known.Find(item.id());
        if (!car) continue;
        // `exchange` hands `onCurtain` to the first popup and leaves it empty for the others. With
        // two cars, the second popup gets an empty function.
        GetPopupService()->Show(MakeNewCarPopup(*car, std::exchange(onCurtain, {})),
            PopupDisplayMode::OnTopShowPrevious, {}, PopupOptions{.Priority = static_cast<std::int16_t>(priority)});
    }
    // Still set if no popup was shown, for example because the items contain no known car. The
    // caller is then called back immediately, since no popup will do it.
    if (onCurtain) onCurtain();
}

}  // namespace Engine
