/*
 * Plays and stops the alerts on one card, with a controller for each kind of effect. TryPlay
 * checks whether alerts are available and starts the effect; Stop ends it. The shared base replays
 * an alert when the time boost inventory changes. It stops the alert when the round ends, or when
 * the booster expires in a room that doesn't show alerts to everyone. The static and cross
 * variants remember what they lit, so that Stop can undo exactly that.
 */
#include "game/room/play/bingo_alerts.h"

#include <algorithm>

#include "game/boosters/timed_booster_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/room/board/card_controller.h"
#include "game/room/board/card_image_reveal.h"
#include "game/room/find_in_room.h"
#include "game/room/play/alert_boost_controller.h"
#include "game/round/bingo_feature.h"
#include "game/round/board_feature.h"
#include "game/round/room_config.h"
#include "game/round/room_feature.h"

namespace Engine {

void BingoAlertBaseController::OnInitialize(ResultCallback operationComplete) {
    Keep(GetService<InventoryBingoService>()->Subscribe(
        ItemType::TimeBoost, [this](const IItemAmountFeature&) { PlayAgain(); }));
    Keep(GetFeature<RoomFeature>()->OnGameSubStateChanged.Subscribe([this](GameSubState state) {
        if (state == GameSubState::RoundOver) Stop();
    }));
    if (const auto boost = FindInRoom<AlertBoostController>(*this))
        Keep(boost->OnAlertBoosterExpired.Subscribe([this] {
            // Rooms with ShowBingoAlert keep their alerts, because IsAvailable is still true there
            // without a booster.
            if (!IsAvailable()) Stop();
        }));
    if (operationComplete) operationComplete({});
}

bool BingoAlertBaseController::IsAvailable() const {
    return GetFeature<RoomFeature>()->Data()->RoomIdConfig->ShowBingoAlert ||
           GetFeature<TimedBoosterFeature>()->DaubAlert().IsAvailable();
}

void BingoAlertBaseController::PlayAgain() {
    const auto bingo = GetFeature<BingoFeature>();
    if (GetFeature<RoomFeature>()->CurrentGameSubState() == GameSubState::RoundOver) return;
    if (!bingo->CanStillWin(Data()->CardPosition)) return;
    const auto patterns = bingo->AvailablePatterns(Data()->CardPosition);
    // Passes false for forcePlay, so a replay depends on IsAvailable even if the first play was
    // forced.
    if (patterns.Successful) TryPlay(patterns.PatternResults, false);
}

// The cast is unchecked: these controllers must be created as children of a CardController.
CardController& BingoAlertBaseController::Card() const { return static_cast<CardController&>(*Parent()); }
stage::Ref<CardBaseView> BingoAlertBaseController::View() const { return Card().GetCardBaseView(); }

void BingoAlertButtonController::OnInitialize(ResultCallback operationComplete) {
    const auto bingo = GetFeature<BingoFeature>();
    // Stop the alert when the player claims a bingo. Otherwise the button would pulse until the answer arrives, as if
    // it hadn't been pressed.
    Keep(View()->OnBingoClicked.Subscribe([this, bingo] {
        if (bingo->CheckBingo(Data()->CardPosition)) Stop();
    }));
    // The events below carry the position of the card they concern; this alert reacts to its own
    // card alone.
    const auto playAgain = [this](int card) {
        if (card == Data()->CardPosition) PlayAgain();
    };
    Keep(bingo->OnBingoRequestFailed.Subscribe(playAgain));
    // Play the alert again when the cooldown after a wrong claim is over.
    Keep(GetFeature<BoardFeature>()->OnCoolDownFinished.Subscribe(playAgain));
    BingoAlertBaseController::OnInitialize(std::move(operationComplete));
}

void BingoAlertButtonController::TryPlay(const std::vector<PatternResult>&, bool) {
    if (!IsAvailable()) return;
    if (const auto& animation = View()->BingoButtonAlertAnim()) animation->Play();
}

void BingoAlertButtonController::Stop() {
    const auto& animation = View()->BingoButtonAlertAnim();
    if (!animation) return;
    animation->Stop();
    // Sampling after the stop applies the stopped state to the button, which could otherwise stay
    // as it was in mid-pulse.
    animation->Sample();
}

void BingoAlertStaticController::TryPlay(const std::vector<PatternResult>& patterns, bool forcePlay) {
    if (!IsAvailable() && !forcePlay) return;
    const CardData& card = *Data();
    const auto order = [&card](int position) {
        return std::pair((position - 1) % card.Columns, (position - 1) % card.Rows);
    };
    // The delay runs on from one pattern to the next. With 0.1 seconds per square and two patterns
    // of five, the second starts at 0.5. Positions that the card doesn't have are skipped and take
    // no time.
    float delay = 0;
    for (const PatternResult& pattern : patterns) {
        std::vector<int> positions = pattern.Positions;
        std::ranges::stable_sort(positions, {}, order);
        for (const int position : positions) {
            if (!card.FindSquare(position)) continue;
            // Recorded when scheduled rather than when lit, so Stop also covers squares whose
            // timer hasn't fired.
            _positions.push_back(position);
            _timers.push_back(GetTimerService()->StartTimer(delay,
                WhileAlive([this, position] { AnimateStaticSquares(*Card().GetSquare(position), true); }),
                TimeMode::RealTime));
            delay += View()->BingoAlertDelayPerSquare();
        }
    }
}

void BingoAlertStaticController::Stop() {
    // Timers go first; otherwise one could light a square after it has been reset.
    StopTimers();
    for (const int position : std::exchange(_positions, {})) AnimateStaticSquares(*Card().GetSquare(position), false);
}

void BingoAlertStaticController::StopTimers() {
    for (const auto& timer : std::exchange(_timers, {}))
        if (timer) timer->StopTimer();
}

void BingoAlertStaticController::AnimateStaticSquares(SquareController& square, bool active) {
    SquareBaseView& view = *square.View();
    if (!view.IsBingoHighlightAvailable()) return;
    view.AnimateBingoAlert(active);
    // Switching off ends with a redraw, because SetDefault changed the square's look when it was
    // lit.
    if (!active) Card().Redraw(square);
    // The free square has no number, and keeps its star.
    else if (square.Number() != 0) view.SetDefault();
}

void BingoAlertRandomController::AnimateStaticSquares(SquareController& square, bool active) {
    square.View()->AnimateBingoAlert(active);
}

void BingoAlertImageRevealController::TryPlay(const std::vector<PatternResult>&, bool) {
    if (!IsAvailable()) return;
    for (const auto& picture : _imageRevealViews) picture->AnimateBingoAlert();
}

void BingoAlertImageRevealController::Stop() {
    for (const auto& picture : _imageRevealViews)
        if (picture) picture->StopAnimations();
}

void BingoAlertXController::TryPlay(const std::vector<PatternResult>& patterns, bool forcePlay) {
    if (!IsAvailable() && !forcePlay) return;
    for (const PatternResult& pattern : patterns) {
        std::vector<int> positions = pattern.Positions;
        if (positions.size() < 3) continue;
        // Finds the third smallest position. For a cross of five squares that is the middle one:
        // 1, 5, 13, 21, 25 gives 13. The call reorders the vector, hence the copy.
        std::ranges::nth_element(positions, positions.begin() + 2);
        const int middle = positions[2];
        // A middle that already has a light is skipped, so replaying the alert doesn't stack a
        // second one on it.
        const auto square = _markers.contains(middle) ? nullptr : Card().GetSquare(middle);
        if (!square) continue;
        _markers[middle] = &View()->XPatternAlert()->Instantiate(
            &View()->XPatternAlertParent()->GetObject(), square->View()->GetTransform().Position());
    }
}

void BingoAlertXController::Stop() {
    // Emptying the map lets the next TryPlay create the lights anew.
    for (const auto& [position, marker] : std::exchange(_markers, {}))
        if (marker) marker->Destroy();
}

}  // namespace Engine
