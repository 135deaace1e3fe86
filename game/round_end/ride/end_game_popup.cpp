#include "game/round_end/ride/end_game_popup.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "content/gcMain.pb.h"
#include "framework/core/operations_queue.h"
#include "framework/core/utilities.h"
#include "framework/logs/debugger.h"
#include "framework/states/fsm.h"
#include "framework/ui/lists/copies.h"
#include "framework/ui/shown.h"
#include "framework/ui/sound_service.h"
#include "game/boosters/timed_booster_feature.h"
#include "game/cars/car_avatar.h"
#include "game/catalogue/game_content_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/inventory/items_aggregator.h"
#include "game/inventory/pending_reward.h"
#include "game/lobby/top_panel.h"
#include "game/lobby/top_panel_view.h"
#include "game/minigames/square_minigame_feature.h"
#include "game/round/end_game_summary_feature.h"
#include "game/round_end/ride/end_game_popup_view.h"
#include "game/round_end/ride/end_game_top_panel.h"
#include "game/round_end/ride/minigame_token_bar.h"
#include "game/round_end/ride/ride_cars.h"
#include "game/round_end/ride/round_rewards.h"
#include "game/session/state_ids.h"
#include "protocol/bundles/items.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "stage/motion/animator.h"
#include "stage/screen/canvas.h"

namespace Engine {

REGISTER_SCREEN(EndGamePopupView, EndGamePopupController);

namespace {

// Seconds that a step may take beyond its usual time.
constexpr float StepTimeout = 3;
// Seconds to wait until the last prizes have reached the ride's counters. Then the lobby's top panel appears and covers
// these counters.
constexpr float LastLanding = 0.6f;
// Seconds to wait for the car to load. After that, the ride starts without it.
constexpr float CarTimeout = 1;
// Seconds to wait for the minigame's images to load. After that, the ride starts without them.
constexpr float MinigameTimeout = 5;
// Seconds for which claimed prizes fly. Short, so that the player soon gets to the next bingo cards.
constexpr float ClaimFlight = 0.4f;

// A double payout is counted up in an animation if it contains one of these types.
constexpr ItemType CountedUp[] = {ItemType::BingoCredits, ItemType::Coins, ItemType::PowerUp, ItemType::Collectible};

// Each reward plays a higher note than the one before: C D E G A, over two octaves. After the tenth reward, the note
// stays the same.
float PitchOfReward(std::size_t place) {
    constexpr int Keys[] = {0, 2, 4, 7, 9, 12, 14, 16, 19, 21};
    return std::exp2(static_cast<float>(Keys[std::min(place, std::size(Keys) - 1)]) / 12);
}

// Shows a callout and hides it again.
void Play(const stage::Ref<Transition>& callout, std::function<void()> done) {
    callout->GetObject().Show();
    if (auto* const animator = callout->GetObject().Find<stage::Animator>())
        animator->SetSpeed(RideSpeed::Of(*callout).Factor());
    callout->StartTransition(Transition::TransitionType::In, [callout, done = std::move(done)] {
        if (callout) callout->StartTransition(Transition::TransitionType::Out, done);
    });
}

}  // namespace

struct EndGamePopupController::Step {
    // How long the step takes at the usual speed of the ride.
    float Seconds;
    void (EndGamePopupController::*Run)(Done done);
};

// Loads the minigame's images, which may not be loaded yet if the summary belongs to an earlier round. If they can't be
// loaded, the ride starts without them.
void EndGamePopupController::OnPreLoadAssets(ResultCallback onComplete) {
    const auto& minigame = GetFeature<SquareMinigameFeature>()->ActiveMinigame();
    if (!minigame) return onComplete({});
    const auto goOn = [waiting = std::make_shared<ResultCallback>(std::move(onComplete))] {
        if (const auto begin = std::exchange(*waiting, {})) begin({});
    };
    minigame->TryLoadConfig([goOn](const Result<>&) { goOn(); });
    GetTimerService()->StartTimer(MinigameTimeout, WhileAlive(goOn));
}

void EndGamePopupController::OnViewLoaded() {
    const auto view = View();
    _endGameTopPanelController = Container().GetChild<EndGameTopPanelController>();
    _car = Create<CarAvatarController>();
    // The car may finish loading after the popup has closed. Keep only a weak pointer to the popup, which owns the car.
    const auto onShown = [this, ride = weak_from_this()] {
        const auto self = ride.lock();
        if (!self || IsDisposed()) return;
        _isCarShown = true;
        if (_onCarShown) std::exchange(_onCarShown, {})();
    };
    _car->Init({}, view->_car,
        {.Animation = CarAvatarAnimation::street, .Location = CarAvatarLocation::Street, .OnShown = onShown});
    const auto summary = GetFeature<EndGameSummaryFeature>();
    Keep(summary->OnStopCar.Subscribe([this] { _car->PlayAnimation(CarAvatarAnimation::idle); }));
    Keep(view->_claimBtn->OnClick.Subscribe([this] { OnClaimBtnClick(); }));
    view->_claimPanel->GetObject().Hide();
    PlaceRewards();
    GetService<InventoryBingoService>()->Display(
        summary->Data().Response->doublepayout().items(), *view->_doublePayoutItems);

    const auto& payouts = summary->Data().Response->payouts();
    const float pause = view->delayBeforePayoutsAppear;
    const Step steps[] = {
        {0, &EndGamePopupController::WaitForStreet},
        {0, &EndGamePopupController::WaitForCar},
        {1 + 0.5f * static_cast<float>(_rewardsLeft), &EndGamePopupController::CollectRewards},
        {0, &EndGamePopupController::ShowOvertakenCars},
        {pause, &EndGamePopupController::Pause},
        {2, &EndGamePopupController::ShowDoubleXp},
        {6, &EndGamePopupController::ShowHappyHourCallouts},
        {2, &EndGamePopupController::CrossFinishLine},
        {static_cast<float>(payouts.size()), &EndGamePopupController::ShowBingos},
        {pause, &EndGamePopupController::Pause},
        {2, &EndGamePopupController::ShowDoublePayout},
        {1, &EndGamePopupController::ShowTopPlayers},
    };
    OperationsQueue queue = CreateOperationQueue(true);
    for (const Step& step : steps) AddStep(queue, step);
    queue.Finally([this](const Result<>&) { OnRideFinish(); }).Run("Run End Game Summary animations");
}

void EndGamePopupController::AddStep(OperationsQueue& queue, const Step& step) {
    queue.ThenOptional([this, step](const ResultCallback& done) {
        const auto end = std::make_shared<ResultCallback>(done);
        const auto limit = std::make_shared<TimerPtr>();
        const Done once = [end, limit] {
            if (*limit) (*limit)->StopTimer();
            if (const auto report = std::exchange(*end, {})) report({});
        };
        *limit = GetTimerService()->StartTimer(View()->_speed->Seconds(step.Seconds) + StepTimeout, once);
        (this->*step.Run)(once);
    });
}

// Waits for the whole street, so that its houses don't appear one by one.
void EndGamePopupController::OnPostLoadAssets(ResultCallback onComplete) {
    const auto appear = [this, self = shared_from_this(), onComplete = std::move(onComplete)] {
        onComplete({});
        _isStreetShown = true;
        if (_onStreetShown) std::exchange(_onStreetShown, {})();
    };
    View()->_scenery ? View()->_scenery->WhenLoaded(appear) : appear();
}

void EndGamePopupController::WaitForStreet(Done done) {
    if (_isStreetShown) return done();
    _onStreetShown = std::move(done);
}

void EndGamePopupController::WaitForCar(Done done) {
    if (_isCarShown) return done();
    _onCarShown = done;
    GetTimerService()->StartTimer(CarTimeout, WhileAlive(done));
}

void EndGamePopupController::PlaceRewards() {
    const auto isWeekly = WeeklyTournamentsOf(GetFeature<GameContentFeature>()->GameContent());
    View()->_reward->GetObject().Hide();
    const auto rewards = RewardsOnTheStreet(*GetFeature<EndGameSummaryFeature>()->Data().Response, isWeekly,
        GetFeature<SquareMinigameFeature>()->ActiveMinigame() != nullptr);
    _rewardsLeft = rewards.size();
    _rewardsAfterBase = rewards.end() - std::ranges::find(rewards, ItemType::MinigameToken, &RoundReward::Type);
    for (std::size_t i = 0; i < rewards.size(); ++i) {
        const auto controller = Create<EndGameRewardController>();
        controller->Init(rewards[i], View()->_bumper, [this, type = rewards[i].Type, pitch = PitchOfReward(i)] {
            if (type == ItemType::Chest) _endGameTopPanelController->PrepareChestCounters();
            GetSoundService()->LoadAndPlaySound("sfx_Summary_collect", 0, true, {.Pitch = pitch});
            --_rewardsLeft;
            TryShowTokenBar();
            if (_rewardsLeft == 0 && _onRewardsCollected) std::exchange(_onRewardsCollected, {})();
        });
        controller->Initialize(*ShowCopy(*View()->_reward));
    }
}

void EndGamePopupController::CollectRewards(Done done) {
    TryShowTokenBar();
    if (_rewardsLeft == 0) return done();
    _onRewardsCollected = std::move(done);
}

void EndGamePopupController::TryShowTokenBar() {
    const auto bar = Container().GetChild<EndGameMinigameTokenProgressController>();
    if (bar && _rewardsLeft == _rewardsAfterBase) bar->ShowIntroAnimation();
}

void EndGamePopupController::ShowOvertakenCars(Done done) {
    if (const auto overtaken = Container().GetChild<OvertakenCarController>()) overtaken->PlayAnimation();
    done();
}

void EndGamePopupController::Pause(Done done) {
    GetTimerService()->StartTimer(View()->_speed->Seconds(View()->delayBeforePayoutsAppear), std::move(done));
}

void EndGamePopupController::ShowDoubleXp(Done done) {
    if (!GetFeature<EndGameSummaryFeature>()->Data().Response->has_doublexp()) return done();
    GetSoundService()->LoadAndPlaySound("sfx_Summary_double_XP");
    _endGameTopPanelController->ShowDoubleXp();
    Play(View()->doubleXp, std::move(done));
}

void EndGamePopupController::ShowHappyHourCallouts(Done done) {
    const auto boosters = GetFeature<TimedBoosterFeature>();
    OperationsQueue queue = CreateOperationQueue();
    for (const auto& callout : View()->timedBoosterCallout) {
        if (!boosters->GameSummery().TryGetByName(callout->GetObject().Name())) continue;
        queue.Then([this, callout](const ResultCallback& played) {
            GetSoundService()->LoadAndPlaySound("sfx_Summary_double_XP");
            Play(callout, [played] { played({}); });
        });
    }
    queue.Finally([done = std::move(done)](const Result<>&) { done(); }).Run("Play timed booster callouts");
}

void EndGamePopupController::CrossFinishLine(Done done) {
    View()->_street->ShowOutAnimation([summary = GetFeature<EndGameSummaryFeature>(), done = std::move(done)] {
        summary->StopCar();
        done();
    });
}

void EndGamePopupController::ShowBingos(Done done) {
    _endGameTopPanelController->ShowBingos([done = std::move(done)](const Result<>&) { done(); });
}

void EndGamePopupController::ShowDoublePayout(Done done) {
    const auto& items = GetFeature<EndGameSummaryFeature>()->Data().Response->doublepayout().items();
    if (!pellavo::Any(items)) return done();
    _endGameTopPanelController->HideBingos();
    GetSoundService()->LoadAndPlaySound("sfx_Summary_double_payout");
    Play(View()->_doublePayout, std::move(done));
    const float seconds = View()->_speed->Seconds(View()->_effectDuration);
    if (std::ranges::any_of(CountedUp, [&](ItemType type) { return ItemsTypeFinder::ContainsType(items, type); }))
        View()->_doublePayoutItems->StartCurrencyAnimation(
            {.ParticleAmount = 0, .EffectDuration = seconds, .SpawnDuration = seconds});
}

void EndGamePopupController::ShowTopPlayers(Done done) {
    _endGameTopPanelController->HideBingos();
    const auto& winners = View()->topPlayerViews;
    if (std::none_of(winners.begin(), winners.end(), [](const auto& view) { return view->GetObject().IsActive(); }))
        return done();
    // Hide the player's car, because the podium appears in its place.
    View()->_car->GetObject().Hide();
    View()->_street->ShowTopPlayersAnimation([sounds = GetSoundService(), done = std::move(done)] {
        sounds->LoadAndPlaySound("sfx_egsRatingFx");
        done();
    });
}

void EndGamePopupController::OnRideFinish() {
    const auto view = View();
    const auto summary = GetFeature<EndGameSummaryFeature>();
    summary->FinishRide();
    view->fastForwardButton->Hide();
    view->_claimPanel->GetObject().Show();
    int best = 0;
    for (const auto& payout : summary->Data().Response->payouts())
        if (best == 0 || payout.rank() < best) best = payout.rank();
    if (best > 0) view->_title->SetText(view->_placeTitle.GetFormattedString({DisplayWithSuffix(best)}));
    const auto& reward = summary->Reward();
    const bool isAnythingWon = reward && pellavo::Any(reward->Items());
    view->_items->GetObject().SetActive(isAnythingWon);
    SetShown(view->_nothingWon, !isAnythingWon);
    if (isAnythingWon) reward->ShowIn(*view->_items, ItemsAggregator::Aggregate(reward->Items()), {});
    GetTimerService()->StartTimer(LastLanding, WhileAlive([this] { ShowTopPanel(); }));
}

void EndGamePopupController::ShowTopPanel() {
    if (!_topPanelController || _topPanelController->View() || std::exchange(_isTopPanelComing, true)) return;
    _topPanelController->Initialize(WhileAlive([this](const Result<>& result) {
        _isTopPanelComing = false;
        if (result.Success()) {
            MoveTopPanel(1);
            // Make the lobby's top panel ignore taps: here, it only counts the prizes that the player claims.
            if (auto* const group = _topPanelController->View()->GetObject().Find<stage::CanvasGroup>())
                group->SetCatchesPointer(false);
            _topPanelController->StartAutoInTransition();
        }
        if (const Done collect = std::exchange(_onTopPanelShown, {})) collect();
    }));
}

void EndGamePopupController::MoveTopPanel(int layersInFrontOfRide) {
    if (!_topPanelController || !_topPanelController->View() || !View()) return;
    const CanvasSettings& ride = View()->GetCanvasExtension().Settings();
    auto* const canvas = _topPanelController->View()->GetObject().Find<CanvasExtension>();
    if (!canvas) return;
    canvas->Settings().SortingLayerName = ride.SortingLayerName;
    canvas->Settings().SortingOrder = ride.SortingOrder + layersInFrontOfRide;
    canvas->Init();
}

// Moves the lobby's top panel behind the next popup and its blocker. That popup takes the ride's place.
void EndGamePopupController::OnChildrenDisposed() {
    MoveTopPanel(-2);
    // Hide the ride now: the lobby's top panel no longer covers the ride's own counters, and they would be visible for
    // a frame.
    if (View()) View()->GetObject().Hide();
}

void EndGamePopupController::OnClaimBtnClick() {
    GetSoundService()->LoadAndPlaySound("sfx_Claim_click");
    View()->_claimBtn->SetInteractable(false);
    if (!_topPanelController || _topPanelController->View()) return Collect();
    // Wait for the lobby's panel if the player has claimed the prizes before it was loaded: the prizes fly to its
    // counters.
    _onTopPanelShown = [this] { Collect(); };
    ShowTopPanel();
}

void EndGamePopupController::Collect() {
    if (const auto& reward = GetFeature<EndGameSummaryFeature>()->Reward())
        reward->Collect(*this, {.EffectDuration = ClaimFlight, .SpawnDuration = ClaimFlight / 2}, [this] { Leave(); });
    else Leave();
}

void EndGamePopupController::Leave() {
    View()->Close();
    const auto minigames = GetFeature<SquareMinigameFeature>();
    if (!minigames->IsCompleteProgress()) return;
    // Start the minigame, which takes the player's tokens. It opens when they are back in the room.
    minigames->ActiveMinigame()->StartMinigame(
        [summary = GetFeature<EndGameSummaryFeature>()](const Result<>& started) {
            if (started.Success() || summary->IsDisposed()) return;
            Debugger::LogError("[Controller][EGSPopup] Failed to fetch minigame");
            summary->GoToLobbyAfterRide();
        });
}

}  // namespace Engine
