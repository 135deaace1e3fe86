/*
 * Builds the shop tab of the garage and keeps its shelves current. Fill takes the categories from
 * GarageFeature, makes one shelf and one tab button for each, and gives each pack a card with its
 * own controller. The plan functions work out places from pack types alone; ArrangeShelves applies
 * them to the cards, and FitShelves first sets the scale and width that the plans depend on. The
 * lists of shelves, buttons and packs share one index, so they have to be rebuilt together. Each
 * card reports its image back to the tab, which counts them for WhenImagesLoaded.
 */
#include "game/garage/car_shop_tab.h"

#include <cmath>
#include <ranges>

#include "framework/assets/asset_bundles_service.h"
#include "framework/core/mono_service.h"
#include "framework/ui/into_image.h"
#include "framework/ui/lists/copies.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/shown.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/cars/car_avatar.h"
#include "game/cars/garage_feature.h"
#include "game/catalogue/shop_pack.h"
#include "game/garage/car_popups.h"
#include "game/garage/rarity_view.h"
#include "game/guide/tooltip_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/rows/package_view.h"
#include "game/payments/payments_service.h"
#include "game/payments/shop_model.h"
#include "game/session/generic_info_popup.h"
#include "game/session/server_countdown.h"
#include "game/session/server_time_service.h"
#include "protocol/cmdDataShopGet.pb.h"
#include "stage/core/stage.h"
#include "stage/screen/surface.h"
#include "stage/widgets/scroll_view.h"

namespace Engine {

// The space above and below the packs on a shelf.
static constexpr float ShelfEdge = 7;

// A pack on a shelf. The template is "CarshopPack".
class CarShopPackView final : public BaseView<const CarShopPackModel> {
public:
    // Writes the same price to the normal and the sale label whatever the state, so UpdateState
    // only has to switch objects on and off. A template may leave out either label.
    void SetPrice(const pellavo::Items& price) {
        for (const auto& view : {_price, _salePrice})
            if (view) GetService<InventoryBingoService>()->Display(price, *view);
    }
    // Places the pack on its shelf. `place` is measured from the shelf's upper left corner. A narrow pack has its name
    // above the price.
    void PlaceIn(const stage::Rect& place) {
        // With the default sizes, the stretching in ShelfPlan::Fill never moves a pack across this
        // limit: a narrow one reaches at most 264 * 1.4 = 369.6, and a wide one shrinks to no less
        // than 542 * 0.78 = about 423.
        constexpr float WidthWithName = 400;
        GetRect()->SetSize(place.Size());
        // The position is that of the pack's centre, and y is negated because plans count
        // downwards. A 264 by 264 place at (0, 278) ends up at (132, -417): 278 + 132 + 7 for the
        // upper edge.
        GetRect()->SetAnchoredPosition({place.x + place.width / 2, -(place.y + place.height / 2 + ShelfEdge)});
        _title->GetObject().SetActive(place.width >= WidthWithName);
        _titleAbove->GetObject().SetActive(place.width < WidthWithName);
    }

    stage::Ref<ExtendedButton> _button;
    stage::Ref<CarRarityView> _rarity;
    stage::Ref<stage::Text> _title, _titleAbove;
    // The car that a paint is for. Empty if the pack is a car.
    stage::Ref<stage::Text> _carName;
    // The car, or the image of a paint.
    stage::Ref<stage::RectTransform> _carContainer;
    stage::Ref<stage::Image> _addonImage;
    // UpdateState keeps exactly one of these three active.
    stage::Ref<stage::Object> _ownState, _normalState, _saleState;
    // Visible on a paint if the player doesn't have its car.
    stage::Ref<stage::Object> _addonCarNotAvailable;
    stage::Ref<PackageView> _price, _salePrice;
    stage::Ref<stage::Text> _originalValue;
    stage::Ref<TimerText> _saleTimer;

    STAGE_DESCRIBE(CarShopPackView, (BaseView<const CarShopPackModel>), _button, _rarity, _title, _titleAbove, _carName,
        _carContainer, _addonImage, _ownState, _normalState, _saleState, _addonCarNotAvailable, _price, _salePrice,
        _originalValue, _saleTimer)
};
REGISTER_SCREEN(CarShopPackView, CarShopPackController);

class CarShopCategoryView final : public BaseView<> {
public:
    // The template for the cards. FillShelf hides it and copies it once for each pack.
    stage::Ref<CarShopPackView> _pack;
    // Width and height of a pack that takes one row and one column. A double one measures two
    // cells plus the spacing between them.
    float _cellSize = 264;
    // The size of each row on a portrait screen.
    stage::Vector2 _rowSize{700, 290};
    // Used between neighbours in a row as well as between rows.
    float _spacing = 14;
    STAGE_DESCRIBE(CarShopCategoryView, (BaseView<>), _pack, _cellSize, _rowSize, _spacing)
};
STAGE_REGISTER(CarShopCategoryView);

class CarShopCategoryButtonView final : public BaseTabButtonView {
public:
    void SetTitle(const std::string& title) {
        for (const auto& text : _titles) text->SetText(title);
    }
    void ChangeSelectionState(bool isSelected) override {
        _selectedState->SetActive(isSelected);
        _notSelectedState->SetActive(!isSelected);
    }

private:
    stage::Ref<stage::Object> _selectedState, _notSelectedState;
    // The texts that show the title: one for the selected state, one for the other state.
    std::vector<stage::Ref<stage::Text>> _titles;
    STAGE_DESCRIBE(CarShopCategoryButtonView, (BaseTabButtonView), _selectedState, _notSelectedState, _titles)
};
STAGE_REGISTER(CarShopCategoryButtonView);

class CarShopTabView final : public BaseTabContentView<> {
public:
    // The shelves, and the space that is available for them.
    stage::Ref<stage::ScrollView> _scroll;
    // FitShelves measures this and not the scroll view, because it changes the scroll view's own
    // size and scale.
    stage::Ref<stage::RectTransform> _room;
    // Copied for each shelf.
    stage::Ref<CarShopCategoryView> _category;
    // Copied once for each shelf; button i selects shelf i.
    stage::Ref<CarShopCategoryButtonView> _categoryButton;
    stage::Ref<ExtendedButton> _infoButton;
    stage::Ref<stage::Object> _emptyNote;
    STAGE_DESCRIBE(
        CarShopTabView, (BaseTabContentView<>), _scroll, _room, _category, _categoryButton, _infoButton, _emptyNote)
};
REGISTER_SCREEN(CarShopTabView, CarShopTabController);

// Packs are placed in order, each at the end of the upper or the lower row. With cell 264 and
// spacing 14, the types Small, Small, Tall give: the first at (0, 0), the second below it at (0,
// 278), and the tall one at (278, 0) with a height of 542. The shelf is then 542 wide.
ShelfPlan PlanShelf(const std::vector<CarShopPackType>& packs, float cell, float spacing) {
    const float both = 2 * cell + spacing;
    ShelfPlan plan{.Size = {0, both}};
    // How much of each row's width is already taken.
    float upper = 0, lower = 0;
    for (const CarShopPackType type : packs) {
        const bool isWide = type == CarShopPackType::Wide || type == CarShopPackType::Big;
        const bool isHigh = type == CarShopPackType::Tall || type == CarShopPackType::Big;
        const float width = isWide ? both : cell;
        // A pack goes below only if it ends no further right than the upper row does. This keeps
        // `lower` from passing `upper`, which is why the upper row alone gives the width of the
        // shelf.
        const bool goesBelow = !isHigh && lower + width + spacing <= upper;
        float& row = goesBelow ? lower : upper;
        plan.Places.push_back({row, goesBelow ? cell + spacing : 0, width, isHigh ? both : cell});
        row += width + spacing;
        // A high pack fills both rows, so the lower row continues behind it. A gap that was still
        // free below earlier packs stays empty: after Small, Tall nothing can go under the small
        // one.
        if (isHigh) lower = upper;
    }
    // Takes off the spacing after the last pack. An empty shelf would come out at -14 without the
    // lower limit.
    plan.Size.x = std::max(upper - spacing, 0.f);
    return plan;
}

// Stacks the packs at full row width, using Size.y as the running position. With rows of 700 by
// 290 and spacing 14, Wide and then Big gives heights of 290 and 464, the second at y = 304, and a
// total of 768 once the last spacing is taken off.
ShelfPlan PlanUprightShelf(const std::vector<CarShopPackType>& packs, stage::Vector2 row, float spacing) {
    // A big pack is this many times as high as the others.
    static constexpr float Larger = 1.6f;
    ShelfPlan plan{.Size = {row.x, 0}};
    for (const CarShopPackType type : packs) {
        const float height = type == CarShopPackType::Big ? row.y * Larger : row.y;
        plan.Places.push_back({0, plan.Size.y, row.x, height});
        plan.Size.y += height + spacing;
    }
    plan.Size.y = std::max(plan.Size.y - spacing, 0.f);
    return plan;
}

// Changes only x and width; heights stay. For a shelf 1000 wide: a room of 900 shrinks it to fit
// exactly, a room of 700 would need less than 0.78, so it stays at 1000 and has to be scrolled,
// and a room of 2000 widens it to 1400 and leaves 300 free on each side.
void ShelfPlan::Fill(float room) {
    constexpr float Narrowest = 0.78f, Widest = 1.4f;
    // An empty shelf has width 0; the lower limit of 1 avoids dividing by it.
    const float fit = room / std::max(Size.x, 1.f);
    const float wider = fit < Narrowest ? 1 : std::min(fit, Widest);
    Size.x *= wider;
    const float free = std::max(room - Size.x, 0.f);
    for (stage::Rect& place : Places) {
        place.x = place.x * wider + free / 2;
        place.width *= wider;
    }
    // The free space becomes part of the shelf, so a centred shelf is as wide as the room.
    Size.x += free;
}

// Fills the card from its pack. A paint shows its own name, rarity and image, with the name of its
// car as an extra line; a car is shown by a CarAvatarController. Either way `onShown` is handed to
// just one of the two loaders, and the tab's count of images relies on hearing from it.
void CarShopPackController::Init(std::function<void()> onShown) {
    const auto view = View();
    const CarShopPackModel& pack = *Data();
    view->GetObject().SetName("Pack " + pack.PackModel->ShopPack->Hri());
    view->_rarity->Show(pack.Addon ? pack.Addon->Rarity : pack.CarAvatar->Rarity);
    for (const auto& title : {view->_title, view->_titleAbove})
        title->SetText(pack.Addon ? pack.Addon->Name : pack.CarAvatar->Name);
    view->_carName->SetText(pack.Addon ? pack.CarAvatar->Name : std::string());
    view->SetPrice(pack.Price());
    view->_addonImage->GetObject().SetActive(pack.Addon != nullptr);
    UpdateState();
    if (pack.Addon) {
        GetAssetBundlesService()->LoadAsset<stage::Sprite>(pack.Addon->IconAssetName(),
            stage::InAnyCase([image = view->_addonImage, onShown = std::move(onShown)](const auto& picture) {
                IntoImage(image)(picture);
                onShown();
            }));
        // `onShown` has been moved into the callback above, so the code for cars must not run
        // after this.
        return;
    }
    const bool isBig = pack.Type == CarShopPackType::Big;
    Create<CarAvatarController>()->Init(pack.CarAvatar->GenerateCarAvatarCosmetics(), view->_carContainer,
        {.Location = isBig ? CarAvatarLocation::CarshopBig : CarAvatarLocation::CarshopSmall,
            .OnShown = std::move(onShown)});
}

void CarShopPackController::OnViewLoaded() {
    const auto garage = GetFeature<GarageFeature>();
    // A new car matters to paints too: their note about the missing car has to go.
    Keep(garage->OnCarAvatarAdded.Subscribe([this](const GameContentCarAvatar&) { UpdateState(); }));
    Keep(garage->OnCarAddonAdded.Subscribe([this](const GameContentCarAddon&) { UpdateState(); }));
    Keep(View()->_button->OnClick.Subscribe([this] { OnClick(); }));
}

// Works out the state of the card afresh from what the player owns and from the server's time, so
// it can be called at any moment. Owning the item takes precedence over a sale.
void CarShopPackController::UpdateState() {
    if (!Data()) return;
    const auto view = View();
    const CarShopPackModel& pack = *Data();
    const auto garage = GetFeature<GarageFeature>();
    const bool isOwned = pack.Addon ? garage->HasAddon(pack.Addon->Hri) : garage->HasCar(pack.CarAvatar->Hri);
    const auto* const time = pack.Sale ? &pack.Sale->timerange() : nullptr;
    const bool isSale =
        time && GetService<ServerTimeService>()->IsTimeSpanCurrentlyActive(time->startsat(), time->endsat());
    view->_ownState->SetActive(isOwned);
    view->_saleState->SetActive(!isOwned && isSale);
    view->_normalState->SetActive(!isOwned && !isSale);
    view->_addonCarNotAvailable->SetActive(pack.Addon && !garage->HasCar(pack.CarAvatar->Hri));
    view->_originalValue->SetText(std::to_string(pack.OriginalPrice()));
    // `time` is read only during a sale, when it is known to be set; otherwise 0 is passed. The
    // callback runs this method again, so the sale state is checked anew against the server's
    // time.
    CountDownTo(view->_saleTimer, !isOwned && isSale ? time->endsat() : 0, WhileAlive([this] { UpdateState(); }));
}

void CarShopPackController::OnClick() {
    const auto garage = GetFeature<GarageFeature>();
    // Held as a shared pointer because the popup is given the pack as well.
    const auto pack = SharedData();
    // Paints for the player's own cars are tried on and bought in "My cars".
    if (garage->HasCar(pack->CarAvatar->Hri)) return garage->OnShowOwnedCar.Raise(*pack);
    // For a paint this finds the pack of the car it belongs to, and the popup gets both. If the
    // car isn't sold on its own, the click does nothing.
    const auto car = garage->TryGetCarAvatarShopPack(pack->CarAvatar->Hri);
    if (!car) return;
    const auto popup = GetControllerFactory()->Create<CarPurchasePopupController>();
    popup->Init(car, pack);
    GetPopupService()->Show(popup, PopupDisplayMode::OnTopShowPrevious);
}

void CarShopTabController::OnTabInitialized() {
    View()->_category->GetObject().Hide();
    View()->_categoryButton->GetObject().Hide();
    Keep(View()->_infoButton->OnClick.Subscribe([this] {
        const auto popup = GetControllerFactory()->Create<GenericInfoPopupController>();
        popup->Init("GarageInfoPopup");
        GetPopupService()->Show(popup, PopupDisplayMode::OnTopShowPrevious);
    }));
    const auto payments = GetService<PaymentsService>();
    // Filling disposes of all cards, so new offers that arrive during a purchase are only noted in
    // `_isOutdated`. When a purchase ends, this runs again, and it checks IsBuying once more in
    // case another one is under way.
    const auto follow = [this, payments] {
        _isOutdated = payments->IsBuying();
        if (!_isOutdated) Fill();
    };
    Keep(GetFeature<GarageFeature>()->OnCategoriesUpdated.Subscribe(follow));
    Keep(payments->OnPurchaseEnded.Subscribe([this, follow] {
        if (_isOutdated) follow();
    }));
    Keep(stage::Get<stage::Surface>().OnResized.Subscribe([this] { FitShelves(); }));
    FitShelves();
    Fill();
}

// Scales the shelves up if there is more space than they need. Doesn't change how many rows they have.
void CarShopTabController::FitShelves() {
    static constexpr float Largest = 1.7f;
    // The sizes are read a frame later, not at the time of the call. The first Fill therefore
    // arranges the shelves before this has run, and they are arranged again here.
    GetMonoService()->WaitForLateUpdateFrames(1, WhileAlive([this] {
        const auto view = View();
        const CarShopCategoryView& shelf = *view->_category;
        const bool isUpright = stage::Get<stage::Surface>().IsUpright();
        // The height of a shelf with both edges: 2 * (264 + 7) + 14 = 556, the same as
        // ArrangeShelves sets. A room 834 high gives a scale of 1.5. The scale never falls below
        // 1.
        const float rows = 2 * (shelf._cellSize + ShelfEdge) + shelf._spacing;
        const stage::Vector2 room = view->_room->Size();
        const float scale = std::clamp(isUpright ? room.x / shelf._rowSize.x : room.y / rows, 1.f, Largest);
        stage::RectTransform& shelves = *view->_scroll->GetRect();
        shelves.SetLocalScale({scale, scale, 1});
        // Divided by the scale so that the scaled view covers the room again: 1500 wide at 1.5
        // means 1000 units. ArrangeShelves reads this width, so it has to come later.
        shelves.SetSize({room.x / scale, isUpright ? room.y / scale : rows});
        view->_scroll->SetAxes(!isUpright, isUpright);
        ArrangeShelves();
        ScrollToStart();
    }));
}

// Plans every shelf, hidden ones included, so SelectCategory can switch without a new layout. Does
// nothing while there are no packs.
void CarShopTabController::ArrangeShelves() {
    const bool isUpright = stage::Get<stage::Surface>().IsUpright();
    for (std::size_t i = 0; i < _packs.size(); ++i) {
        CarShopCategoryView& shelf = *_shelves[i];
        std::vector<CarShopPackType> types;
        for (const auto& pack : _packs[i]) types.push_back(pack->Data()->Type);
        ShelfPlan plan = isUpright ? PlanUprightShelf(types, shelf._rowSize, shelf._spacing)
                                   : PlanShelf(types, shelf._cellSize, shelf._spacing);
        plan.Fill(View()->_scroll->GetRect()->Width());
        shelf.GetRect()->SetSize(plan.Size + stage::Vector2{0, 2 * ShelfEdge});
        for (std::size_t k = 0; k < types.size(); ++k) _packs[i][k]->View()->PlaceIn(plan.Places[k]);
    }
}

void CarShopTabController::WhenImagesLoaded(std::function<void()> onFilled) {
    // Also the case for a shop without packs, which would otherwise never call back. A later call
    // replaces a callback that is still waiting.
    if (_imagesToLoad == 0) return onFilled();
    _onImagesLoaded = std::move(onFilled);
}

void CarShopTabController::Fill() {
    const auto view = View();
    // `_packs` is emptied before the first controller is disposed of, so nobody finds a disposed
    // pack in it.
    for (const auto& pack : std::exchange(_packs, {}) | std::views::join) pack->Dispose();
    // Without this, clicks from the previous filling would still be subscribed next to the new
    // ones.
    _clicks.End();
    const auto& categories = GetFeature<GarageFeature>()->CarShopCategories();
    // Goes down to no shelves first, so that shelves holding the old cards aren't taken over. The
    // buttons need no such step, since their titles and clicks are set again below.
    ShowCopies(view->_category, _shelves, 0);
    ShowCopies(view->_category, _shelves, categories.size());
    ShowCopies(view->_categoryButton, _buttons, categories.size());
    SetShown(view->_emptyNote, categories.empty());
    for (std::size_t i = 0; i < categories.size(); ++i) {
        _buttons[i]->SetTitle(categories[i].Name);
        _clicks += _buttons[i]->OnClick().Subscribe([this, i] { SelectCategory(i); });
        FillShelf(categories[i], *_shelves[i]);
    }
    ArrangeShelves();
    // Stays on the shelf the player was looking at, if it still exists: index 3 becomes 1 when
    // only two shelves are left. The check for empty comes first because size() - 1 would wrap
    // around.
    if (!categories.empty()) SelectCategory(std::min(_category, categories.size() - 1));
    ShowTutorialCar();
}

void CarShopTabController::FillShelf(const CarShopCategoryData& category, CarShopCategoryView& shelf) {
    auto& packs = _packs.emplace_back();
    shelf._pack->GetObject().Hide();
    for (const auto& data : category.Packs) {
        const auto card = ShowCopy(*shelf._pack);
        const auto pack = Create<CarShopPackController>(data, *card);
        packs.push_back(pack);
        // Counted before Init, so that a callback arriving during Init can't take the count below
        // zero.
        ++_imagesToLoad;
        pack->Init(WhileAlive([this] {
            // The callback is taken out before it is called, so it runs once and may set a new
            // one.
            if (--_imagesToLoad == 0 && _onImagesLoaded) std::exchange(_onImagesLoaded, {})();
        }));
    }
}

// `index` must be that of an existing shelf.
void CarShopTabController::SelectCategory(std::size_t index) {
    _category = index;
    for (std::size_t i = 0; i < _shelves.size(); ++i) {
        _shelves[i]->GetObject().SetActive(i == index);
        _buttons[i]->ChangeSelectionState(i == index);
    }
    View()->_scroll->SetContent(_shelves[index]->GetRect());
    ScrollToStart();
}

void CarShopTabController::ScrollToStart() {
    // Otherwise a scroll still in motion could carry the shelf away from its start again.
    View()->_scroll->StopMovement();
    // There is no content until a shelf has been selected, and FitShelves can get here before
    // that.
    if (const auto& shelf = View()->_scroll->Content()) shelf->SetAnchoredPosition({});
}

// Scrolls to the car that a new player should buy first, and points at it.
void CarShopTabController::ShowTutorialCar() {
    const auto garage = GetFeature<GarageFeature>();
    if (!garage->CanShowPurchaseTutorial() || !GetFeature<TooltipFeature>()->CheckShowTooltip("garage_carshop")) return;
    for (const auto& pack : _packs | std::views::join) {
        if (pack->Data()->Addon || !garage->IsTutorialCar(*pack->Data()->CarAvatar)) continue;
        // FitShelves waits one frame and then scrolls back to the start. Waiting two lets this
        // scroll come after it when both begin together.
        GetMonoService()->WaitForLateUpdateFrames(2, WhileAlive([this, pack] {
            // The shelves may have been filled again while waiting, and the card's view is then
            // gone.
            if (!pack->View()) return;
            View()->_scroll->ShowRect(*pack->View()->GetRect());
            GetFeature<TooltipFeature>()->ShowTooltip({.TooltipId = "garage_carpack_small",
                .UseArrow = true,
                .Priority = 9,
                .HighlightedElements = {pack->View()->GetRect()},
                .GhostGuide = true});
        }));
    }
}

}  // namespace Engine
