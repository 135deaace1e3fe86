/*
 * Looks for squares that can be daubed whenever a ball appears, auto daub is switched or a player
 * has entered a running round, then daubs them or points the guide at them. DaubSquares spreads
 * the daubs over time and hands them to the classic daub controller, which does the actual
 * daubing. Squares waiting for their timer are held in _due, so a later pass doesn't schedule them
 * twice. The controller disposes itself when the round is over.
 */
#include "game/room/play/auto_daub_controller.h"

#include "framework/core/timer_service.h"
#include "game/guide/tooltip_feature.h"
#include "game/room/board/board_controller.h"
#include "game/room/effects/initial_animation_controller.h"
#include "game/room/find_in_room.h"
#include "game/room/play/card_guides.h"
#include "game/room/play/daub_controllers.h"
#include "game/room/play/show_safely.h"
#include "game/round/auto_daub_feature.h"
#include "game/round/balls_line_feature.h"
#include "game/round/bingo_feature.h"
#include "game/round/board_feature.h"
#include "game/round/daub_feature.h"
#include "game/round/room_config.h"
#include "game/round/room_feature.h"

namespace Engine {

void AutoDaubController::OnInitialize(ResultCallback operationComplete) {
    _board = FindInRoom<BoardController>(*this);
    _daubs = FindInRoom<DaubClassicController>(*this);
    const auto room = GetFeature<RoomFeature>();
    const auto autoDaub = GetFeature<AutoDaubFeature>();
    Keep(autoDaub->OnAutoDaubValueChanged.Subscribe([this, room](const AutoDaubData& data) {
        if (data.IsAutoDaub) DaubSquares(room->Data()->RoomIdConfig->Animations().AutoDaubSquareDelay);
        // Needed in both modes: with auto daub on, it passes show = false to the guides for
        // squares that are still missed.
        CheckSquares();
    }));
    Keep(GetFeature<BallsLineFeature>()->OnBallAppeared.Subscribe([this, autoDaub](const BallsLineData&) {
        if (autoDaub->Data().IsAutoDaub) DaubSquares(0);
        CheckSquares();
    }));
    // If the player has joined a running round, daub the numbers that were called before, even if auto daub is off.
    if (const auto opening = FindInRoom<InitialAnimationController>(*this))
        Keep(opening->OnInitialDelayFinished.Subscribe([this, room] {
            if (room->Data()->ServerRoomState == ServerRoomState::Game) DaubSquares(0);
        }));
    Keep(room->OnGameSubStateChanged.Subscribe([this](GameSubState state) {
        if (state == GameSubState::RoundOver) Dispose();
    }));
    operationComplete({});
}

template <class Visit>
void AutoDaubController::ForEachMissed(Visit visit) const {
    const auto daubs = GetFeature<DaubFeature>();
    for (const auto& card : _board->CardControllers()) {
        // A card in the middle of a shuffle is left out until a later pass, for example at the
        // next ball.
        if (card->IsShuffling()) continue;
        for (const auto& square : card->SquareControllers())
            if (daubs->CanDaub(square->CardPosition(), square->Position())) visit(*square);
    }
}

void AutoDaubController::DaubSquares(float delayPerDaub) {
    ShowSafely([this] {
        for (const auto& card : _board->CardControllers()) card->FixWrongDaubs();
    });
    // With delayPerDaub = 0.2 and three missed squares, the delays are 0, 0.2 and 0.4: the first
    // is daubed within this call, the others by timers. A square already in _due keeps its timer
    // and takes up no delay. With 0, nothing new is put into _due.
    float delay = 0;
    ForEachMissed([&](SquareController& square) {
        const auto data = GetFeature<BoardFeature>()->FindCard(square.CardPosition())->FindSquare(square.Position());
        if (_due.contains(data)) return;
        DaubLater(square.CardPosition(), data, delay);
        delay += delayPerDaub;
    });
}

// Daubs the square after `delay` seconds, even if a shuffle has moved it by then. If the square can't be daubed at that
// moment, DaubSquares tries again when the next ball appears.
void AutoDaubController::DaubLater(int cardPosition, const std::shared_ptr<SquareData>& square, float delay) {
    const auto daub = [this, cardPosition, square] {
        // The square leaves _due before the attempt, so that it can be picked up again if the daub
        // fails. Without a delay it was not added to the set, and erase does nothing.
        _due.erase(square);
        const auto card = GetFeature<BoardFeature>()->FindCard(cardPosition);
        if (card) _daubs->TryDaub(cardPosition, card->PositionOf(*square));
    };
    if (delay <= 0) return daub();
    _due.insert(square);
    GetTimerService()->StartTimer(delay, WhileAlive(daub), TimeMode::RealTime);
}

void AutoDaubController::CheckSquares() const {
    const auto guides = GetFeature<TooltipFeature>();
    const auto board = GetFeature<BoardFeature>();
    const bool isAutoDaub = GetFeature<AutoDaubFeature>()->Data().IsAutoDaub;
    ForEachMissed([&](SquareController& square) {
        const int card = square.CardPosition();
        const bool show = board->CheckActive(card) && !isAutoDaub;
        ShowSafely([&] {
            const auto place = square.View()->GetRect();
            guides->ShowCursorGuide("daub", place, GuideOf(card), show);
            guides->ShowCursorGuide("daub_instantBingo", place, GuideOf(card), show && square.Data()->IsInstantBingo);
        });
    });
}

}  // namespace Engine
