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

class NowTradablePopupView final : public BasePopupView<> {
public:
    stage::Ref<TimerText> _timerText;
    // What the others are copied from; one collection stands for all its cards.
    stage::Ref<GlobalCollectionCollectibleView> _collectible;
    stage::Ref<GlobalCollectionIconView> _collection;

    std::vector<stage::Ref<GlobalCollectionCollectibleView>> Collectibles;

    STAGE_DESCRIBE(NowTradablePopupView, (BasePopupView<>), _timerText, _collectible, _collection)
};
REGISTER_SCREEN(NowTradablePopupView, NowTradablePopupController);

void NowTradablePopupController::OnViewLoaded() {
    const auto view = View();
    const auto feature = GetFeature<GlobalCollectionFeature>();
    const auto tradable = feature->GetNowTradableCollectibles();
    ShowCopies(view->_collectible, view->Collectibles, tradable.size());
    view->_collection->GetObject().Hide();
    if (tradable.empty()) return;
    CountDownTo(view->_timerText, tradable.front()->TradableAt.To, WhileAlive([this] { View()->Close(); }));
    for (std::size_t i = 0; i < tradable.size(); ++i) {
        view->Collectibles[i]->Show(tradable[i]);
        Keep(view->Collectibles[i]->Button()->OnClick.Subscribe(
            [feature, collectible = tradable[i]] { feature->ShowCollectiblePopup(collectible); }));
    }
    const auto& collection = tradable.front()->Collection();
    if (!std::ranges::all_of(tradable, [&](const auto& card) { return &card->Collection() == &collection; })) return;
    view->_collection->GetObject().Show();
    view->_collection->Show(feature->TryGetCollection(collection.Hri));
    Keep(view->_collection->Button()->OnClick.Subscribe([this, feature, collection = view->_collection->Collection()] {
        View()->Close();
        feature->ShowPopupAtCollection(collection);
    }));
}

class NowTradableLobbyIconView final : public SubView<> {
public:
    stage::Ref<LobbyTile> _tile;
    STAGE_DESCRIBE(NowTradableLobbyIconView, (SubView<>), _tile)
};

class NowTradableLobbyIconController final : public BaseViewController<NowTradableLobbyIconView> {
    void OnViewLoaded() override {
        Keep(GetFeature<GlobalCollectionFeature>()->OnFeatureActivated.Subscribe([this] { Refresh(); }));
        Keep(View()->_tile->OnPress().Subscribe(
            [this] { GetPopupService()->Show(GetControllerFactory()->Create<NowTradablePopupController>()); }));
        Refresh();
    }
    void OnDispose() override { StopWaiting(); }

    void Refresh() {
        StopWaiting();
        const auto time = GetService<ServerTimeService>();
        const auto hours = GetFeature<GlobalCollectionFeature>()->TryGetNowTradableTime();
        const stage::Ticks left = hours ? time->TimeLeft(hours->From) : stage::Ticks::zero();
        const bool isNow = hours && left <= stage::Ticks::zero();
        View()->_tile->SetShown(isNow);
        if (isNow) return View()->_tile->CountDownTo(hours->To, WhileAlive([this] { Refresh(); }));
        if (hours)
            _timer = GetTimerService()->StartTimerMs(std::chrono::ceil<std::chrono::milliseconds>(left).count(),
                WhileAlive([this] { Refresh(); }), TimeMode::RealTime);
    }
    void StopWaiting() {
        if (_timer) std::exchange(_timer, nullptr)->StopTimer();
    }

    TimerPtr _timer;
};
REGISTER_SCREEN(NowTradableLobbyIconView, NowTradableLobbyIconController);

}  // namespace Engine
