/*
 * Works out afresh which squares should blink whenever something changes that could affect them,
 * such as a new ball, a daub, a cooldown or the state of the round. The events lead to the same
 * full pass over the cards, which compares the wanted state of a square with the record in
 * `_blinking` and touches the square only if they differ. A pass may therefore run at any time and
 * repeatedly. Blinking views are also listed in one shared AnimationSync, and that list has to
 * change together with `_blinking`.
 */
#include "game/room/play/square_alert_controller.h"

#include "game/boosters/timed_booster_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/player/user_level_feature.h"
#include "game/room/board/board_controller.h"
#include "game/room/find_in_room.h"
#include "game/room/play/alert_boost_controller.h"
#include "game/room/play/daub_controllers.h"
#include "game/room/play/show_safely.h"
#include "game/round/auto_daub_feature.h"
#include "game/round/balls_line_feature.h"
#include "game/round/bingo_feature.h"
#include "game/round/board_feature.h"
#include "game/round/daub_feature.h"
#include "game/round/room_feature.h"

namespace Engine {

void SquareAlertController::OnInitialize(ResultCallback operationComplete) {
    _board = FindInRoom<BoardController>(*this);
    // The board and this object must exist before the subscriptions: an event may run Update(),
    // which walks the board and hands `_sync` to the views.
    _sync = std::make_shared<AnimationSync>();
    SubscribeToChanges();
    operationComplete({});
}

void SquareAlertController::SubscribeToChanges() {
    const auto update = [this](const auto&...) { Update(); };
    const auto board = GetFeature<BoardFeature>();
    const auto bingo = GetFeature<BingoFeature>();
    Keep(GetFeature<BallsLineFeature>()->OnBallAppeared.Subscribe(update));
    Keep(GetFeature<UserLevelFeature>()->OnUserLevelChanged.Subscribe(update));
    Keep(GetFeature<AutoDaubFeature>()->OnAutoDaubValueChanged.Subscribe(update));
    Keep(GetFeature<RoomFeature>()->OnGameSubStateChanged.Subscribe(update));
    Keep(GetService<InventoryBingoService>()->Subscribe(ItemType::TimeBoost, update));
    Keep(bingo->OnBingoAchieved.Subscribe(update));
    Keep(bingo->OnDisqualified.Subscribe(update));
    Keep(board->OnLayerRemovedFromSquare.Subscribe(update));
    Keep(board->OnCoolDownFinished.Subscribe(update));
    Keep(board->OnCoolDownTick.Subscribe([this](int card, float) {
        // {card, 0} sorts before the card's squares, so this finds the card's first blinking
        // square, if it has one. If only {2, 5} blinks, a tick for card 1 also finds that entry,
        // but the card differs and no pass is run.
        const auto first = _blinking.lower_bound({card, 0});
        if (first != _blinking.end() && first->first.first == card) Update();
    }));
    if (const auto boost = FindInRoom<AlertBoostController>(*this))
        Keep(boost->OnAlertBoosterExpired.Subscribe(update));
    if (const auto daubs = FindInRoom<DaubClassicController>(*this)) Keep(daubs->OnDaubed.Subscribe(update));
    if (const auto daubs = FindInRoom<FreeDaubController>(*this)) Keep(daubs->OnDaubed.Subscribe(update));
}

bool SquareAlertController::IsAvailable() const {
    return !GetFeature<AutoDaubFeature>()->Data().IsAutoDaub &&
           GetFeature<RoomFeature>()->CurrentGameSubState() != GameSubState::RoundOver &&
           GetFeature<TimedBoosterFeature>()->DaubAlert().IsAvailable();
}

// Whether the player has missed this square. The newest ball doesn't count yet: the player has time for it until the
// next ball is called.
bool SquareAlertController::IsMissed(const SquareController& square) const {
    const auto& line = GetFeature<BallsLineFeature>();
    // If 12 was called and then 40, an open 12 is missed already. An open 40 isn't, until the next
    // ball replaces it as the last one.
    const SquareData& data = *square.Data();
    return GetFeature<DaubFeature>()->CanDaub(square.CardPosition(), square.Position()) &&
           line->LastBall().Number != data.ShownNumber();
}

void SquareAlertController::Update() {
    const auto line = GetFeature<BallsLineFeature>()->Data();
    // A single ball is also the newest, so nothing can be missed yet. If this is false, the loop
    // still runs and ends the alerts that are left.
    const bool isAvailable = IsAvailable() && line && line->AppearedBallNumbers.size() > 1;
    for (const auto& card : _board->CardControllers()) {
        const int position = card->Data()->CardPosition;
        const bool isAwake =
            isAvailable && !_stoppedCards.contains(position) && !GetFeature<BoardFeature>()->CheckCooldown(position);
        for (const auto& square : card->SquareControllers()) SetBlinking(*square, isAwake && IsMissed(*square));
    }
}

void SquareAlertController::SetBlinking(const SquareController& square, bool blinks) {
    const std::pair place{square.CardPosition(), square.Position()};
    // Passes ask for the same state again and again. Without this check, a view would be added to
    // `_sync` once per pass.
    if (blinks == _blinking.contains(place)) return;
    const auto& view = square.View()->GetSquareAlertView();
    if (!view) return;
    if (blinks) {
        ShowSafely([&] { view->StartAlert(_sync, square.Data()->ShownNumber()); });
        _sync->AlertViews.push_back(view);
        _blinking[place] = view;
    } else {
        ShowSafely([&] { view->StopAlert(); });
        std::erase(_sync->AlertViews, view);
        _blinking.erase(place);
    }
}

void SquareAlertController::StopAlert(int cardPosition) {
    // Call this while the squares are still in their old places. `_blinking` is keyed by position,
    // so a square that had already moved wouldn't be found there, and its alert would go on.
    _stoppedCards.insert(cardPosition);
    Update();
}

void SquareAlertController::ResumeAlert(int cardPosition) {
    _stoppedCards.erase(cardPosition);
    Update();
}

}  // namespace Engine
