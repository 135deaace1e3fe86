/*
 * Shows the cards that can be sent right now in a popup, and a tile in the lobby that opens it.
 * The tile asks the feature for the hours, waits for their start or counts down to their end, and
 * then asks again. The popup reads the list of cards once, when it loads, and closes when the time
 * is up. Meanwhile it follows the number of copies through the card models that it shares with the
 * feature.
 */
#include "game/album/now_tradable.h"

#include <algorithm>

#include "framework/ui/lists/copies.h"
#include "framework/ui/popups/popup_service.h"
#include "game/album/album_stamp.h"
#include "game/album/collectible_card.h"
#include "game/album/global_collection_feature.h"
#include "game/lobby/lobby_tile.h"
#include "game/session/server_countdown.h"
#include "game/session/server_time_service.h"

namespace Engine {

class NowTradableCollectibleView final : public BaseView<> {
public:
    stage::Ref<GlobalCollectionCollectibleView> _collectibleView;
    // Shown on cards of which the player has doubles.
    stage::Ref<stage::Object> _tradeButton;

    void DisableTrade() {
        _tradeButton->Hide();
        _collectibleView->Button()->SetEnabled(false);
    }

    STAGE_DESCRIBE(NowTradableCollectibleView, (BaseView<>), _collectibleView, _tradeButton)
};
STAGE_REGISTER(NowTradableCollectibleView);

class NowTradablePopupView final : public BasePopupView<> {
public:
    stage::Ref<TimerText> _timerText;
    // The view that is copied for each card, and the stamp that is shown instead if all cards belong to one collection.
    stage::Ref<NowTradableCollectibleView> _collectible;
    stage::Ref<GlobalCollectionIconView> _collection;

    std::vector<stage::Ref<NowTradableCollectibleView>> Collectibles;

    STAGE_DESCRIBE(NowTradablePopupView, (BasePopupView<>), _timerText, _collectible, _collection)
};
REGISTER_SCREEN(NowTradablePopupView, NowTradablePopupController);

void NowTradablePopupController::OnViewLoaded() {
    const auto view = View();
    const auto feature = GetFeature<GlobalCollectionFeature>();
    const auto tradable = feature->GetNowTradableCollectibles();
    // all_of is true for an empty list, so that case is ruled out first, or the stamp would appear
    // without any cards. A single card counts as one collection.
    const bool isOneCollection = !tradable.empty() && std::ranges::all_of(tradable, [&](const auto& card) {
        return &card->Collection() == &tradable.front()->Collection();
    });
    ShowCopies(view->_collectible, view->Collectibles, isOneCollection ? 0 : tradable.size());
    view->_collection->GetObject().SetActive(isOneCollection);
    if (tradable.empty()) return;
    // The end of the first card's hours closes the popup for all cards. TradableAt is read without
    // a check, which relies on GetNowTradableCollectibles returning only cards that have it.
    CountDownTo(view->_timerText, tradable.front()->TradableAt->To, WhileAlive([this] { View()->Close(); }));
    for (std::size_t i = 0; i < view->Collectibles.size(); ++i) ShowCollectible(*view->Collectibles[i], tradable[i]);
    if (!isOneCollection) return;
    const auto& collection = tradable.front()->Collection();
    view->_collection->Show(feature->TryGetCollection(collection.Hri));
    Keep(view->_collection->Button()->OnClick.Subscribe([this, feature, collection = view->_collection->Collection()] {
        View()->Close();
        feature->ShowPopupAtCollection(collection);
    }));
}

void NowTradablePopupController::ShowCollectible(
    NowTradableCollectibleView& card, const AlbumCollectiblePtr& collectible) {
    const auto feature = GetFeature<GlobalCollectionFeature>();
    card._collectibleView->Show(collectible);
    Keep(card._collectibleView->Button()->OnClick.Subscribe(
        [feature, collectible] { feature->ShowCollectiblePopup(collectible); }));
    // Runs once now and again whenever copies of any card come or go. It can ignore the id,
    // because it reads the count of its own card. The player keeps one copy: going from 3 to 2
    // changes nothing, but at 1 the trade is disabled.
    const auto follow = [card = stage::Ref<NowTradableCollectibleView>(&card), collectible] {
        if (card && collectible->Count < 2) card->DisableTrade();
    };
    follow();
    Keep(feature->OnCollectibleAdded.Subscribe([follow](const std::string&) { follow(); }));
}

class NowTradableLobbyIconView final : public SubView<> {
public:
    stage::Ref<LobbyTile> _tile;
    STAGE_DESCRIBE(NowTradableLobbyIconView, (SubView<>), _tile)
};

class NowTradableLobbyIconController final : public BaseViewController<NowTradableLobbyIconView> {
    void OnViewLoaded() override {
        // The hours come with the albums, which may arrive after the tile has loaded. The call of
        // Refresh below covers albums that are there already.
        Keep(GetFeature<GlobalCollectionFeature>()->OnFeatureActivated.Subscribe([this] { Refresh(); }));
        Keep(View()->_tile->OnPress().Subscribe(
            [this] { GetPopupService()->Show(GetControllerFactory()->Create<NowTradablePopupController>()); }));
        Refresh();
    }
    void OnDispose() override { StopWaiting(); }

    // Stops the old timer first, so that at most one is waiting. If the hours start in 90 seconds,
    // the tile is hidden and the timer set to 90,000 ms. The next call then finds no time left and
    // shows the tile.
    void Refresh() {
        StopWaiting();
        const auto time = GetService<ServerTimeService>();
        const auto hours = GetFeature<GlobalCollectionFeature>()->TryGetNowTradableTime();
        const stage::Ticks left = hours ? time->TimeLeft(hours->From) : stage::Ticks::zero();
        const bool isNow = hours && left <= stage::Ticks::zero();
        View()->_tile->SetShown(isNow);
        if (isNow) return View()->_tile->CountDownTo(hours->To, WhileAlive([this] { Refresh(); }));
        // Rounds up, so that the timer isn't set to end before the hours start: 1.2 ms become 2.
        // Rounded down, it could wake too early and have to wait again.
        if (hours)
            _timer = GetTimerService()->StartTimerMs(std::chrono::ceil<std::chrono::milliseconds>(left).count(),
                WhileAlive([this] { Refresh(); }), TimeMode::RealTime);
    }
    // Clears the member as it stops the timer, so a second call does nothing.
    void StopWaiting() {
        if (_timer) std::exchange(_timer, nullptr)->StopTimer();
    }

    TimerPtr _timer;
};
REGISTER_SCREEN(NowTradableLobbyIconView, NowTradableLobbyIconController);

}  // namespace Engine
