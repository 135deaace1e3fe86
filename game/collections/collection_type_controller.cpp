/*
 * Shows one set of a collection, on a shelf or as a jigsaw, and runs its trades, the drop of newly
 * won collectibles and the celebration. ShowSet picks the controller, gives it the data and loads
 * its view into a place on the screen. Trades and drops run between BeginMoving and EndMoving;
 * meanwhile presses and outside count updates are ignored, because the animations change the
 * counts themselves. Whatever calls BeginMoving must therefore reach EndMoving on every path,
 * failures included, or the set stays blocked.
 */
#include "game/collections/collection_type_controller.h"

#include "framework/logs/debugger.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "framework/ui/sound_service.h"
#include "game/catalogue/collection.h"
#include "game/collections/collectible_info_popup.h"
#include "game/collections/collection_achievement.h"
#include "game/collections/collection_feature.h"
#include "game/collections/collection_type_view.h"
#include "protocol/cmdDataCollectibleTradeAll.pb.h"
#include "stage/motion/tween.h"
#include "stage/screen/theme.h"

namespace Engine {

REGISTER_SCREEN(CollectionView, CollectionController);
REGISTER_SCREEN(PuzzleCollectionView, PuzzleCollectionController);

namespace {

// The collectibles from a round all drop within DropsWithin seconds, at most BetweenDrops seconds apart.
constexpr float DropsWithin = 0.65f, BetweenDrops = 0.15f;

// Loads the controller's view and lets it fill `place`.
void ShowIn(stage::RectTransform& place, ViewControllerBase& controller, ResultCallback onReady) {
    // The place is held as a Ref and checked again, since it may be gone when loading ends. The
    // controller is held by plain reference, so the caller must keep it alive until then.
    // `onReady` hears of failures too.
    controller.Initialize([&controller, place = stage::Ref<stage::RectTransform>(&place), onReady = std::move(onReady)](
                              const Result<>& loaded) {
        if (place && controller.GetView()) {
            controller.GetView()->GetObject().SetParent(&place->GetObject(), stage::Reparent::KeepLocal);
            controller.GetView()->GetRect()->Stretch();
        }
        if (onReady) onReady(loaded);
    });
}

}  // namespace

void CollectionTypeController::OnViewLoaded() {
    Keep(GetFeature<CollectibleItemFeature>()->OnCollectibleAdded.Subscribe([this](int) { UpdateCounts(); }));
    UpdateView();
}

void CollectionTypeController::UpdateView() {
    // Do nothing while the view is loading. OnViewLoaded calls this function again, and shows the set that is chosen by
    // then.
    if (!View() || !Data() || !Data()->Collection) return;
    const auto view = View();
    const auto& set = Data()->Set();
    // The cells are used again for the next set, so the old handlers go first; otherwise a press
    // would also open a collectible of the former set.
    _presses.End();
    // Has to come before the loop, which expects a cell for each collectible.
    view->SetSize(set.size());
    for (std::size_t i = 0; i < set.size(); ++i) {
        const auto& cell = view->Cells()[i];
        Create<GenericCollectibleController>(*set[i], *cell->_collectible);
        // The number given to the cell starts at 1, while the place passed to the popup below
        // starts at 0.
        cell->Show(*set[i], static_cast<int>(i) + 1);
        cell->GetObject().SetName(set[i]->Name);
        _presses += cell->_button->OnClick.Subscribe([this, place = static_cast<int>(i)] {
            if (_isMoving) return;
            const auto popup = GetControllerFactory()->Create<CollectibleInfoPopupController>(
                CollectibleInfoData{SharedData(), place});
            GetPopupService()->Show(popup, PopupDisplayMode::OnTopShowPrevious);
        });
    }
    view->ShowCounts();
}

void CollectionTypeController::ShowAmounts(bool areShown) {
    if (!View()) return;
    for (const auto& cell : View()->Cells()) cell->ShowAmount(areShown);
}

// Updates the counts. Does nothing while collectibles move: their animations change the counts step by step.
void CollectionTypeController::UpdateCounts() {
    if (_isMoving || !Data()) return;
    // After a round the data holds the counts from before it, and each drop adds to them. Taking
    // the player's real counts too early could add twice: with 2 won of a new piece, the count
    // could start at 2, end at 4, and the piece wouldn't pass as new.
    if (Data()->MayTrade() || _hasDropped)
        Data()->UserCollectibles = GetFeature<CollectibleItemFeature>()->UserCollectibles();
    View()->ShowCounts();
    // Also raised when nothing has moved, for instance after a collectible was added elsewhere, so
    // a listener can't count on OnMoving having come first.
    OnStopped.Raise();
}

void CollectionTypeController::BeginMoving() {
    _isMoving = true;
    OnMoving.Raise();
}

void CollectionTypeController::EndMoving() {
    // Cleared first, because UpdateCounts returns at once while it is set, and OnStopped wouldn't
    // be raised.
    _isMoving = false;
    UpdateCounts();
}

// Trades

bool CollectionTypeController::CanTrade() const {
    return Data()->MayTrade() && std::ranges::any_of(Data()->Set(), [this](const auto* collectible) {
        return CanTradeUp(*Data()->Collection, Data()->UserCollectibles, *collectible);
    });
}

// Wraps the answer to a trade. On success `play` takes over and has to see to EndMoving itself; on
// failure the move ends here and the player gets an alert.
template <class TTrade, class Play>
ResultCallbackOf<TTrade> CollectionTypeController::WhenTraded(Play play) {
    return WhileAlive([this, play](const Result<TTrade>& traded) {
        if (traded.Success()) return play(traded.Data());
        EndMoving();
        GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
    });
}

void CollectionTypeController::TradeUpCollectible(int collectibleId) {
    if (_isMoving) return;
    BeginMoving();
    GetFeature<CollectibleItemFeature>()->TradeUpCollectible(
        collectibleId, WhenTraded<TradeUpResponseData>([this](const TradeUpResponseData& trade) {
            const auto& set = Data()->Set();
            const auto from =
                std::ranges::find_if(set, [&](const auto* one) { return one->Id == trade.CollectibleId; });
            // Read from the feature, because the copy in Data() isn't refreshed until EndMoving.
            const auto& owned = GetFeature<CollectibleItemFeature>()->UserCollectibles();
            // The set on show may have changed while the answer was under way. Without a cell to
            // animate, only the counts are updated.
            if (from == set.end()) return EndMoving();
            View()->PlayTrades({{static_cast<std::size_t>(from - set.begin()), owned[trade.CollectibleId],
                                   owned[trade.RewardedCollectibleId]}},
                WhileAlive([this] { EndMoving(); }));
        }));
}

void CollectionTypeController::TradeAll() {
    if (!View() || _isMoving || !CanTrade()) return;
    BeginMoving();
    GetFeature<CollectibleItemFeature>()->TradeAllCollectibles(Data()->Collection->Id, Data()->Tier,
        WhenTraded<TradeAllResponseData>([this](const TradeAllResponseData& answer) { PlayTradeAll(answer); }));
}

// Turns the answer into steps, one for each collectible that was traded for the next one in the
// set, in the order of the set.
void CollectionTypeController::PlayTradeAll(const TradeAllResponseData& answer) {
    const auto& set = Data()->Set();
    const auto find = [&](int id) {
        return std::ranges::find_if(answer.Trades, [id](const auto& trade) { return trade.collectible_id() == id; });
    };
    std::vector<CollectionTypeView::Trade> trades;
    // The last collectible has no next one. Written as `i + 1 <`, the test also holds for an empty
    // set, where `size() - 1` would wrap around.
    for (std::size_t i = 0; i + 1 < set.size(); ++i) {
        const auto taken = find(set[i]->Id), given = find(set[i + 1]->Id);
        if (taken != answer.Trades.end() && given != answer.Trades.end() && taken->was_traded())
            trades.push_back({i, taken->final_count(), given->orig_count() + given->from_previous()});
    }
    // Even without any steps, the move ends only through this callback.
    View()->PlayTrades(trades, WhileAlive([this] { EndMoving(); }));
}

// New collectibles after a round

void CollectionTypeController::DisplayAchievedCollectibles(const CollectibleDictionary& won) {
    BeginMoving();
    const auto& set = Data()->Set();
    // Counts the different collectibles, not the copies: three of one kind make a single drop.
    const auto count = std::ranges::count_if(set, [&](const auto* collectible) { return won[collectible->Id] > 0; });
    // Up to 4 drops are 0.15 seconds apart; 10 drops are 0.065 apart. The lower bound of 1 avoids
    // dividing by zero when nothing in this set was won.
    const float pause = std::min(BetweenDrops, DropsWithin / static_cast<float>(std::max<std::ptrdiff_t>(count, 1)));
    const stage::TweenSequence drops = stage::Tween::Sequence();
    for (std::size_t i = 0; i < set.size(); ++i) {
        const int id = set[i]->Id;
        if (won[id] < 1) continue;
        drops.Call(WhileAlive([this, i, id, amount = won[id]] {
            // Has to be read before Add, after which the count is no longer 0.
            const bool isNew = Data()->UserCollectibles[id] == 0;
            Data()->UserCollectibles.Add(id, amount);
            GetSoundService()->LoadAndPlaySound(isNew ? "sfx_Collectible_gain_new" : "sfx_Collectible_gain_extra");
            const auto& cell = View()->Cells()[i];
            View()->ShowCounts();
            cell->ShowWon(amount, isNew);
            if (isNew) cell->Drop();
        }));
        drops.Wait(pause);
    }
    drops.Wait(BetweenDrops).Call(WhileAlive([this] {
        // Set before EndMoving, so that its UpdateCounts takes the player's real counts even where
        // the data doesn't allow trades.
        _hasDropped = true;
        EndMoving();
    }));
    Tweens().Register(drops);
}

// The celebration

void CollectionTypeController::ShowCollectionCompleteAnimation(
    stage::RectTransform& place, std::function<void()> onComplete) {
    // A celebration that is still there from an earlier call is removed before the next one is
    // made.
    if (_achievement) _achievement->Dispose();
    _achievement = Create<CollectionAchievementController>(SharedData());
    ShowIn(place, *_achievement, WhileAlive([this, onComplete = std::move(onComplete)](const Result<>& loaded) {
        // If the celebration can't be loaded, show the prize immediately.
        if (loaded.Failed()) return onComplete();
        // The caller is told through `onComplete` here as well as on failure, so it mustn't be
        // empty.
        _achievement->Play(View(), WhileAlive(onComplete));
    }));
}

// The shelf and the jigsaw

void CollectionController::UpdateView() {
    CollectionTypeController::UpdateView();
    // Checked again, because the base version returns silently when there is nothing to show yet.
    if (!View() || !Data() || !Data()->Collection) return;
    auto& shelf = static_cast<CollectionView&>(*View());
    shelf.SetWall(stage::Theme::Current().ColorOf(GetFeature<CollectionFeature>()->ColorOfHost(*Data()->Collection)));
    _trades.End();
    const auto& arrows = shelf.Arrows();
    // Arrow `i` trades collectible `i` for the next one. The loop follows the arrows, so the view
    // mustn't have more of them than the set has collectibles.
    for (std::size_t i = 0; i < arrows.size(); ++i) {
        const GameContentCollectible& collectible = *Data()->Set()[i];
        arrows[i]->GetObject().SetName("Trade " + collectible.Name);
        _trades += arrows[i]->_button->OnClick.Subscribe([this, id = collectible.Id] { TradeUpCollectible(id); });
    }
}

void PuzzleCollectionController::UpdateView() {
    CollectionTypeController::UpdateView();
    if (!View() || !Data() || !Data()->Collection) return;
    // The tier is captured by value, since the one in the data can change before the image
    // arrives.
    GetFeature<CollectibleItemFeature>()->LoadPostcard(*Data()->Collection, Data()->Tier,
        WhileAlive([this, tier = Data()->Tier](const Result<stage::Sprite>& postcard) {
            // The player may have opened another set while the image was loading.
            if (tier == Data()->Tier) static_cast<PuzzleCollectionView&>(*View()).SetPostcard(postcard.SharedData());
        }));
}

// `data` must hold a collection, which decides between jigsaw and shelf. The returned controller
// may still be loading, so its view can be used only once `onReady` has reported success.
std::shared_ptr<CollectionTypeController> ShowSet(ControllerBase& owner, stage::RectTransform& place,
    std::shared_ptr<CollectionData> data, ResultCallback onReady, const std::string& look) {
    std::shared_ptr<CollectionTypeController> set;
    if (IsPuzzle(*data->Collection)) set = std::make_shared<PuzzleCollectionController>();
    else set = std::make_shared<CollectionController>();
    owner.GetServiceResolver()->Require<IControllerFactory>()->InjectDependencies(*set);
    set->SetParentController(std::static_pointer_cast<ControllerBase>(owner.shared_from_this()));
    owner.Container().Add(set);
    // The data and the asset name have to be set before ShowIn starts loading the view. An empty
    // `look` keeps the default asset.
    set->InjectData(std::move(data));
    if (!look.empty()) set->SetDefaultAssetName(look);
    ShowIn(place, *set, std::move(onReady));
    return set;
}

}  // namespace Engine
