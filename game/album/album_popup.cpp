/*
 * Runs the album popup: a row of tabs for the albums, stamps for the collections of the selected
 * album, and two further pages, one for a single collection and one for trading doubles. Select
 * redraws what depends on the chosen album, while Refresh updates counts, progress and buttons
 * when the feature raises an event. The current page is kept in _page, and the pages to return to
 * are kept in _breadcrumbs, which Back takes from the end. The pages' controllers must be
 * initialized before a page is opened, and _album stays null until the first Select.
 */
#include "game/album/album_popup.h"

#include <algorithm>

#include "framework/ui/into_image.h"
#include "framework/ui/lists/copies.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/sound_service.h"
#include "game/album/album_stamp.h"
#include "game/album/collection_page.h"
#include "game/album/global_collection_feature.h"
#include "game/album/prize_car.h"
#include "game/album/trade_page.h"
#include "game/catalogue/car.h"
#include "game/guide/tooltip_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/rows/package_view.h"
#include "game/player/user_level_feature.h"
#include "game/session/generic_info_popup.h"
#include "game/session/server_countdown.h"
#include "game/session/server_time_service.h"
#include "game/shop/view/purchase_button.h"
#include "stage/core/stage.h"
#include "stage/widgets/double_tap.h"

namespace Engine {

// The tab of an album. It can't be pressed until the album begins.
class AlbumTabView final : public BaseView<> {
public:
    // Raised when the album begins or ends.
    stage::Event<> OnSeasonChanged;

    const stage::Ref<ExtendedButton>& Button() const { return _button; }
    const AlbumPtr& Album() const { return _album; }

    // Can be called again with another album, since tabs are reused. The album must be set before
    // Refresh, which reads its dates.
    void Show(const AlbumPtr& album) {
        _album = album;
        for (const auto& title : _titles) title->SetText(album->Name);
        // An album without an asset name uses "album/tabs/Main_Tab".
        for (const auto& picture : _pictures)
            ShowWhenLoaded(picture, "album/tabs/" + (album->Asset.empty() ? "Main" : album->Asset) + "_Tab");
        Refresh();
    }
    void SetSelected(bool isSelected) {
        _selected->SetActive(isSelected);
        _default->SetActive(!isSelected);
        for (const auto& note : _notes) note->SetColor(isSelected ? _selectedNoteColor : _noteColor);
    }

private:
    // Works out whether the album is still to come, running or over, and sets the button and
    // countdowns to match.
    void Refresh() {
        const auto time = GetService<ServerTimeService>();
        // A StartsAt of 0 means that the album has no set beginning, so it is never still to come.
        // In the same way, an EndsAt of 0 means that it is never over.
        const bool isComing = time->TimeLeft(_album->StartsAt) > stage::Ticks::zero() && _album->StartsAt > 0;
        const bool isOver = !isComing && _album->EndsAt > 0 && time->TimeLeft(_album->EndsAt) <= stage::Ticks::zero();
        _button->SetInteractable(!isComing);
        _offSeason->SetActive(isOver);
        // Refreshes the tab before telling the listeners, so that they find it up to date. When an
        // album begins, this also replaces the countdown to its beginning with the one to its end.
        const auto change = [this] {
            Refresh();
            OnSeasonChanged.Raise();
        };
        // Passing 0 means no countdown. At most one of the two runs: before the beginning the
        // first, then the second until the end.
        CountDownTo(_comingSoon, isComing ? _album->StartsAt : 0, change);
        CountDownTo(_timer, isComing || isOver ? 0 : _album->EndsAt, change);
    }

    stage::Ref<ExtendedButton> _button;
    stage::Ref<stage::Object> _selected, _default, _offSeason;
    std::vector<stage::Ref<stage::Text>> _titles, _notes;
    stage::Color _noteColor, _selectedNoteColor;
    std::vector<stage::Ref<stage::Image>> _pictures;
    // Countdowns to the beginning and to the end of the album.
    stage::Ref<TimerText> _comingSoon, _timer;

    AlbumPtr _album;

    STAGE_DESCRIBE(AlbumTabView, (BaseView<>), _button, _selected, _default, _comingSoon, _offSeason, _titles, _notes,
        _noteColor, _selectedNoteColor, _pictures, _timer)
};
STAGE_REGISTER(AlbumTabView);

// The prize for a complete album, and the button for starting the album again.
class SeasonHeaderView final : public BaseView<> {
public:
    stage::Ref<stage::Text> _words;
    stage::Ref<PackageView> _packageView;
    // Shown only if the prize contains a car.
    stage::Ref<stage::RectTransform> _carContainer;
    stage::Ref<ExtendedButton> _replayButton;

    STAGE_DESCRIBE(SeasonHeaderView, (BaseView<>), _words, _packageView, _carContainer, _replayButton)
};
STAGE_REGISTER(SeasonHeaderView);

// A collection that is only available for a few hours.
class TimedCollectionView final : public BaseView<> {
public:
    stage::Ref<ExtendedButton> _button;
    stage::Ref<stage::Text> _title, _pays;
    stage::Ref<stage::Image> _icon;
    stage::Ref<ImageProgressView> _progress;
    stage::Ref<PackageView> _packageView;
    stage::Ref<TimerText> _eventTimer;
    // Takes the place of _icon when the prize contains a car.
    stage::Ref<stage::RectTransform> _carContainer;

    STAGE_DESCRIBE(TimedCollectionView, (BaseView<>), _button, _title, _pays, _icon, _progress, _packageView,
        _eventTimer, _carContainer)
};
STAGE_REGISTER(TimedCollectionView);

// The AlbumVisit says which album or collection to open. It can be null, and then the first tab is
// opened.
class GlobalCollectionPopupView final : public BasePopupView<const AlbumVisit> {
public:
    // Everything that is hidden while the popup shows the stall, where doubles are traded.
    std::vector<stage::Ref<stage::Object>> _book;
    // The host of the album, a character who fills the space beside the stamps while nothing else is shown there.
    stage::Ref<stage::Object> _host;
    stage::Ref<stage::Text> _hostSays;
    // The tab that is copied for each album.
    stage::Ref<AlbumTabView> _tab;
    // The stamp that is copied for each collection, and the large stamp of an album with a single collection.
    stage::Ref<GlobalCollectionIconView> _stamp, _single;
    stage::Ref<SeasonHeaderView> _season;
    stage::Ref<TimedCollectionView> _timedCollection;
    stage::Ref<GlobalCollectionCollectionView> _collection;
    stage::Ref<GlobalCollectionTradeView> _trade;
    stage::Ref<stage::RectTransform> _megaReward;
    stage::Ref<ExtendedButton> _tradeBtn, _infoButton;
    stage::Ref<stage::Object> _tradeNotification;
    // Covers the trade button while the player can't trade doubles for any chest.
    stage::Ref<stage::Object> _noTrade;
    stage::Ref<stage::Text> _tradeNotificationText;

    // The copies of _tab and _stamp. ShowCopies fills these lists while the popup runs, so they
    // aren't described below.
    std::vector<stage::Ref<AlbumTabView>> Tabs;
    std::vector<stage::Ref<GlobalCollectionIconView>> Stamps;

    STAGE_DESCRIBE(GlobalCollectionPopupView, (BasePopupView<const AlbumVisit>), _book, _host, _hostSays, _tab, _stamp,
        _single, _season, _timedCollection, _collection, _trade, _megaReward, _tradeBtn, _infoButton, _noTrade,
        _tradeNotification, _tradeNotificationText)
};
REGISTER_SCREEN(GlobalCollectionPopupView, GlobalCollectionPopupController);

// Puts "My Collections" first, then the albums that aren't over, then those that are. For example,
// Spring (over), Summer (running) and "My Collections" become "My Collections", Summer, Spring.
// The first place depends on the name that the tab shows, so a changed name loses it.
std::vector<AlbumPtr> OrderOfTabs(
    const std::vector<AlbumPtr>& albums, const std::function<bool(const GlobalCollectionAlbumModel&)>& isOver) {
    std::vector<AlbumPtr> ordered = albums;
    const auto rank = [&](const AlbumPtr& album) {
        return album->Name == "My Collections" ? 0 : isOver(*album) ? 2 : 1;
    };
    // The sort has to be stable, so that albums of the same rank keep the order in which the
    // feature lists them.
    std::ranges::stable_sort(ordered, {}, rank);
    return ordered;
}

void GlobalCollectionPopupController::OnViewLoaded() {
    const auto view = View();
    const auto feature = GetFeature<GlobalCollectionFeature>();
    // Both page controllers are set up first, because the handlers below and the end of this
    // method use them.
    _collection = Create<GlobalCollectionCollectionController>();
    _collection->Initialize(*view->_collection);
    _trade = Create<GlobalCollectionTradeController>();
    _trade->Initialize(*view->_trade);
    Keep(_collection->OnBack.Subscribe([this] { Back(); }));
    Keep(_collection->OnTurn.Subscribe([this](const AlbumCollectionPtr& next) { OpenCollection(next); }));
    Keep(_trade->OnBack.Subscribe([this] { Back(); }));
    // The collection is read at the time of the click, because Select gives the same stamp another
    // collection.
    Keep(view->_single->Button()->OnClick.Subscribe([this] { OpenCollection(View()->_single->Collection()); }));
    Keep(view->_tradeBtn->OnClick.Subscribe([this] { OpenTrade(); }));
    Keep(view->_infoButton->OnClick.Subscribe([this] {
        const auto popup = GetControllerFactory()->Create<GenericInfoPopupController>();
        popup->Init("GlobalCollectionInfoPopup");
        GetPopupService()->Show(popup, PopupDisplayMode::OnTopShowPrevious);
    }));
    Keep(view->_season->_replayButton->OnClick.Subscribe([this, feature] { feature->ShowReplayAlbumPopup(_album); }));
    // The event is looked up again on each click, as it may have ended or changed since the widget
    // was drawn.
    Keep(view->_timedCollection->_button->OnClick.Subscribe([this, feature] {
        if (const AlbumPtr timed = feature->TimedCollection())
            OpenCollection(feature->TryGetCollection(timed->Collections.front().Hri));
    }));
    Keep(feature->OnCollectibleAdded.Subscribe([this](const std::string&) { Refresh(); }));
    Keep(feature->OnCollectionViewed.Subscribe([this] { Refresh(); }));
    Keep(feature->OnTimedCollectionChanged.Subscribe([this] { OnEventChanged(); }));
    Keep(feature->OnFeatureActivated.Subscribe([this] { UpdateAlbums(); }));
    Keep(feature->OnTradeShopUpdated.Subscribe([this] { Refresh(); }));
    Keep(feature->OnMegaRewardUpdated.Subscribe([this] { Refresh(); }));
    // Explain the trade when another popup closes: the player may have received doubles there.
    Keep(GetPopupService()->OnPopupClosed.Subscribe([this](const PopupControllerBase&) {
        // Does nothing if the trade page is already open, or if another popup still covers this
        // one.
        if (_page != Page::Trade && GetPopupService()->GetTopActivePopupId() == Id()) ShowTradeGuide();
    }));
    Keep(feature->OnReplayAlbumPurchased.Subscribe([this](const GlobalCollectionAlbumModel&) { Refresh(); }));

    _albums = OrderOfTabs(feature->Albums(), [this](const auto& album) { return IsOver(album); });
    // Sets the page before a requested collection is opened, so that OpenCollection notes the
    // album as the page to go back to.
    ShowPage(Page::Album);
    ShowTabs();
    // Without albums _album stays null. Refresh, OnEventChanged and PopupStateChanged check for
    // that.
    if (_albums.empty()) return;
    // Open the first album instead of the requested one if an event is running, or if a guide explains the first album
    // to new players. A requested collection is always opened.
    const bool isFirstSought =
        feature->TimedCollection() || GetFeature<TooltipFeature>()->CheckShowTooltip("gc_collection");
    // The requested album must also be running now. Otherwise its tab isn't selected, and the
    // first one is used instead.
    const auto wanted = std::ranges::find_if(_albums, [&](const AlbumPtr& album) {
        return Data() && album->Hri == Data()->Album && (Data()->Collection || !isFirstSought) &&
               GetService<ServerTimeService>()->IsTimeSpanCurrentlyActive(album->StartsAt, album->EndsAt);
    });
    Select(wanted == _albums.end() ? _albums.front() : *wanted);
    // OpenCollection shows the guides itself, so they are started here only if the popup stays on
    // the album page.
    if (Data() && Data()->Collection) OpenCollection(Data()->Collection);
    else ShowGuides();
}

// An EndsAt of 0 means that the album has no end.
bool GlobalCollectionPopupController::IsOver(const GlobalCollectionAlbumModel& album) const {
    return album.EndsAt > 0 && GetService<ServerTimeService>()->TimeLeft(album.EndsAt) <= stage::Ticks::zero();
}

void GlobalCollectionPopupController::PopupStateChanged() {
    // Select doesn't load images until the popup is shown, so the loading for an album chosen
    // earlier starts here.
    if (State() == PopupState::Shown && _album) LoadDrawings();
}

// Loads the images of the album's cards one after the other, so that they are ready when the player opens a collection.
void GlobalCollectionPopupController::LoadDrawings() {
    // Drops what is left of the previous album's list, so that its remaining cards don't delay the
    // new ones.
    _drawings.clear();
    for (const auto& collection : _album->Collections)
        for (const auto& card : collection.Collectibles) _drawings.push_back(card.Hri);
    // LoadNextDrawing takes cards from the end. Cards 1, 2, 3 are stored as 3, 2, 1, so card 1 is
    // loaded first.
    std::ranges::reverse(_drawings);
    LoadNextDrawing();
}

void GlobalCollectionPopupController::LoadNextDrawing() {
    if (_drawings.empty()) return;
    const std::string card = std::move(_drawings.back());
    _drawings.pop_back();
    // Each callback starts the next load. It ignores the result, so a card whose image can't be
    // loaded doesn't stop the rest.
    stage::Get<stage::Assets>().LoadLater<stage::Sprite>(
        "collectibles/" + card, WhileAlive([this](auto&&) { LoadNextDrawing(); }));
}

void GlobalCollectionPopupController::OnChildrenDisposed() {
    // Guides started by this popup highlight elements of its view, so they must not outlive it.
    GetFeature<TooltipFeature>()->ForcefullyStop(
        {"gc_collection", "gc_mega_reward", "gc_trade_button", "gc_trade_chest"});
}

// The album

void GlobalCollectionPopupController::ShowTabs() {
    const auto view = View();
    // Only tabs that are new get handlers. A reused tab already has them, and with a second set
    // one click would select the album twice.
    const std::size_t had = view->Tabs.size();
    ShowCopies(view->_tab, view->Tabs, _albums.size());
    for (std::size_t i = 0; i < _albums.size(); ++i) {
        const auto& tab = view->Tabs[i];
        tab->Show(_albums[i]);
        if (i < had) continue;
        // Reads the album from the tab when it is clicked, because UpdateAlbums can put another
        // album on the same tab.
        Keep(tab->Button()->OnClick.Subscribe([this, tab] { Select(tab->Album()); }));
        Keep(tab->OnSeasonChanged.Subscribe([this, tab] {
            // The prize, the host's words and the replay button depend on the album's dates, so
            // the selected album is drawn again. The order of the tabs stays as it is until
            // UpdateAlbums.
            if (tab->Album() == _album) Select(_album);
        }));
    }
}

// Shows the albums after they have been fetched again. The player stays on the same page if it still exists.
void GlobalCollectionPopupController::UpdateAlbums() {
    const auto feature = GetFeature<GlobalCollectionFeature>();
    _albums = OrderOfTabs(feature->Albums(), [this](const auto& album) { return IsOver(album); });
    if (_albums.empty()) return View()->Close();
    ShowTabs();
    // Albums are compared by Hri, because the fetched list can hold new objects for the same
    // albums.
    const auto same =
        std::ranges::find_if(_albums, [this](const AlbumPtr& album) { return _album && album->Hri == _album->Hri; });
    Select(same == _albums.end() ? _albums.front() : *same);
    if (_page == Page::Trade) return _trade->Open();
    if (_page != Page::Collection) return;
    // The collection page still holds the collection from before the update, so it is looked up
    // again by Hri. If it is gone, the player goes back a page.
    const AlbumCollectionPtr shown = feature->TryGetCollection(_collection->Shown()->Hri);
    shown ? _collection->Show(shown) : Back();
}

void GlobalCollectionPopupController::OnEventChanged() {
    if (!_album) return;
    ShowTimedCollection();
    Refresh();
    const AlbumPtr timed = GetFeature<GlobalCollectionFeature>()->TimedCollection();
    const bool isOfEvent = _page == Page::Collection && _collection->Shown()->Album().IsEvent;
    // Leaves the collection page if its event has ended or another event has replaced it.
    // Collections of ordinary albums stay open.
    if (isOfEvent && (!timed || timed->Hri != _collection->Shown()->Album().Hri)) Back();
}

// Shows an album from _albums. Tabs are matched by pointer, so an older object of the same album
// would leave no tab selected.
void GlobalCollectionPopupController::Select(const AlbumPtr& album) {
    const auto view = View();
    _album = album;
    for (const auto& tab : view->Tabs) tab->SetSelected(tab->Album() == album);
    // An album with a single collection uses the large stamp and asks for no copies of the small
    // one.
    const bool isSingle = album->Collections.size() == 1;
    view->_single->GetObject().SetActive(isSingle);
    if (isSingle) view->_single->Show(AlbumCollectionPtr(album, &album->Collections.front()));
    const std::size_t had = view->Stamps.size(), count = isSingle ? 0 : album->Collections.size();
    ShowCopies(view->_stamp, view->Stamps, count);
    for (std::size_t i = 0; i < count; ++i) {
        const auto& stamp = view->Stamps[i];
        stamp->Show(AlbumCollectionPtr(album, &album->Collections[i]));
        // If four stamps exist and the album has six collections, only the stamps with index 4 and
        // 5 get a handler here.
        if (i >= had) Keep(stamp->Button()->OnClick.Subscribe([this, stamp] { OpenCollection(stamp->Collection()); }));
    }
    ShowSeason();
    // Must follow the change of _album, because the event is shown only on the first tab.
    ShowTimedCollection();
    Refresh();
    if (State() == PopupState::Shown) LoadDrawings();
}

// Whether the player can still win a prize for completing the album, now or after starting it again.
bool GlobalCollectionPopupController::HasSeasonPrize() const {
    // A completed album still counts if it has a ShopPack, since the player can then start it
    // again. Without one, its prize is already won.
    return _album->HasCompletionReward && !IsOver(*_album) && (_album->ShopPack || !_album->IsCompleted);
}

void GlobalCollectionPopupController::ShowSeason() {
    const auto& header = View()->_season;
    header->GetObject().SetActive(HasSeasonPrize());
    View()->_hostSays->SetText(IsOver(*_album) ? "This album is over.\nNo more prizes for its sets."
                                               : "Find cards in chests.\nFull sets win prizes.");
    // A copy, because ShowCar passes it on to ExtractCar as something that can be changed. The
    // album's own reward must stay whole for the next time it is drawn.
    pellavo::Items reward = _album->CompletionReward;
    ShowCar(_car, reward, header->_carContainer);
    GetService<InventoryBingoService>()->Display(reward, *header->_packageView);
}

// Shows the car from the reward, if there is one, and returns whether it did. The album's prize
// and the event's prize each keep their own controller in car.
bool GlobalCollectionPopupController::ShowCar(
    std::shared_ptr<CarAvatarController>& car, pellavo::Items& reward, const stage::Ref<stage::RectTransform>& place) {
    // The previous car is always removed first, so car is null when the new reward has none.
    if (car) std::exchange(car, nullptr)->Dispose();
    const auto cosmetics = ExtractCar(reward, *GetFeature<GarageFeature>());
    place->GetObject().SetActive(cosmetics.has_value());
    if (!cosmetics) return false;
    car = Create<CarAvatarController>();
    car->Init(cosmetics, place);
    return true;
}

void GlobalCollectionPopupController::ShowTimedCollection() {
    const auto& widget = View()->_timedCollection;
    const AlbumPtr timed = GetFeature<GlobalCollectionFeature>()->TimedCollection();
    // The event belongs to the first tab, so it disappears when the player selects another album.
    const bool isShown = timed && !timed->Collections.empty() && _album == _albums.front();
    widget->GetObject().SetActive(isShown);
    // The host appears only if neither the event nor the album's prize fills the space.
    View()->_host->SetActive(!isShown && !HasSeasonPrize());
    if (!isShown) return;
    const GlobalCollectionModel& collection = timed->Collections.front();
    widget->_title->SetText(timed->Name);
    widget->_pays->SetText(collection.IsCompleted ? "You won this!" : "Prize for the set");
    if (!collection.Collectibles.empty())
        ShowWhenLoaded(widget->_icon, "collectibles/" + collection.Collectibles.front().Hri);
    pellavo::Items reward = collection.Reward;
    // The car and the icon share the space, so only one of them is visible. ShowCar also has to
    // run before Display, which gets the reward as ExtractCar leaves it.
    widget->_icon->GetObject().SetActive(!ShowCar(_timedCar, reward, widget->_carContainer));
    GetService<InventoryBingoService>()->Display(reward, *widget->_packageView);
    // When the time is up, the widget is worked out anew and hides itself if the feature no longer
    // has an event.
    CountDownTo(widget->_eventTimer, timed->EndsAt, WhileAlive([this] { ShowTimedCollection(); }));
}

// Updates what can change while the same album stays selected. It creates no tabs or stamps, so
// event handlers can call it freely.
void GlobalCollectionPopupController::Refresh() {
    const auto view = View();
    const auto feature = GetFeature<GlobalCollectionFeature>();
    for (const auto& stamp : view->Stamps) stamp->Refresh();
    view->_single->Refresh();
    if (const AlbumPtr timed = feature->TimedCollection(); timed && !timed->Collections.empty())
        view->_timedCollection->_progress->SetProgress(static_cast<float>(timed->Collections.front().Count()),
            static_cast<float>(timed->Collections.front().Total()));
    const int chests = feature->GetClaimableChestsCount();
    view->_tradeNotification->SetActive(chests > 0);
    view->_noTrade->SetActive(chests == 0);
    view->_tradeNotificationText->SetText(std::to_string(chests));
    // Events can arrive while there is no album. The trade button above doesn't need one, but
    // everything below does.
    if (!_album) return;
    const bool isOfEvent = _page == Page::Collection && _collection->Shown() && _collection->Shown()->Album().IsEvent;
    // The grand prize is shown only for albums without a completion prize of their own, and not
    // beside a collection of an event.
    view->_megaReward->GetObject().SetActive(
        !_album->HasCompletionReward && !isOfEvent && feature->MegaReward().IsActive());
    // Starting again requires a completed album, a pack to buy and an album that is still running.
    const bool mayReplay = _album->IsCompleted && _album->ShopPack &&
                           GetService<ServerTimeService>()->IsTimeSpanCurrentlyActive(_album->StartsAt, _album->EndsAt);
    view->_season->_replayButton->GetObject().SetActive(mayReplay);
    view->_season->_words->SetText(_album->IsCompleted ? "Complete! Next prize:" : "Prize for the whole album");
}

// Changing pages

void GlobalCollectionPopupController::ShowPage(Page page) {
    // Ignore the second press of a double tap: the pages have different buttons in the same place.
    if (page != _page) stage::Get<stage::DoubleTap>().NoteNewFront();
    _page = page;
    // The view's states are chosen by number, so they must have the same order as the values of
    // Page.
    View()->SetState(static_cast<int>(page));
    for (const auto& part : View()->_book) part->SetActive(page != Page::Trade);
}

// Going from the album to a collection and then to the trade leaves album, collection in
// _breadcrumbs. The first Back shows the collection, the second the album, and a third does
// nothing.
void GlobalCollectionPopupController::Back() {
    if (_breadcrumbs.empty()) return;
    const Page page = _breadcrumbs.back();
    _breadcrumbs.pop_back();
    ShowPage(page);
    // The page may have been hidden while cards or chests changed, so its counts are brought up to
    // date.
    Refresh();
}

void GlobalCollectionPopupController::OpenCollection(const AlbumCollectionPtr& collection) {
    // Lookups such as TryGetCollection can give null, and then the page stays as it is.
    if (!collection) return;
    // Turning from one collection to the next adds no breadcrumb, so a single Back leaves the
    // collection page after any number of turns.
    if (_page != Page::Collection) _breadcrumbs.push_back(_page);
    ShowPage(Page::Collection);
    GetSoundService()->LoadAndPlaySound("sfx_album_page");
    _collection->Show(collection);
    ShowGuides();
}

void GlobalCollectionPopupController::OpenTrade() {
    // A second entry for the trade page would make Back return to the page that the player is
    // leaving.
    if (_page == Page::Trade) return;
    _breadcrumbs.push_back(_page);
    ShowPage(Page::Trade);
    _trade->Open();
}

// The last argument of ShowTooltip says whether the guide is due. It depends on _page, so ShowPage
// must have run before this.
void GlobalCollectionPopupController::ShowGuides() {
    const auto view = View();
    const auto guides = GetFeature<TooltipFeature>();
    // There may be no stamps to point at, for example if the popup opened on an album with a
    // single collection.
    if (!view->Stamps.empty())
        guides->ShowTooltip(
            {.TooltipId = "gc_collection", .Priority = 9, .HighlightedElements = {view->Stamps.front()->ViewTarget()}},
            _page == Page::Album);
    guides->ShowTooltip({.TooltipId = "gc_mega_reward",
                            .Priority = 9,
                            .HighlightedElements = {view->_megaReward},
                            .OnComplete = WhileAlive([this](const Result<>&) { ShowTradeGuide(); })},
        _page == Page::Collection);
    // Also tried right away, for players who have already finished the guide to the grand prize
    // and so won't trigger its OnComplete.
    ShowTradeGuide();
}

// The trade is explained only after the grand prize, so that the two guides don't compete, and
// only when the player has enough doubles to trade.
void GlobalCollectionPopupController::ShowTradeGuide() {
    const auto guides = GetFeature<TooltipFeature>();
    const bool isDue = !guides->CheckShowTooltip("gc_mega_reward") && guides->CheckShowTooltip("gc_trade_button");
    guides->ShowTooltip(
        {.TooltipId = "gc_trade_button", .Priority = 7, .HighlightedElements = {View()->_tradeBtn->GetRect()}},
        isDue && GetFeature<GlobalCollectionFeature>()->EnoughDuplicateStars());
}

}  // namespace Engine
