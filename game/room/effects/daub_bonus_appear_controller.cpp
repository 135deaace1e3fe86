/*
 * Puts free daubs on squares in two steps. Animate marks the square in the card's data and starts
 * the flight; Land finds the square's view again and passes the daub, with the server's message,
 * to the free daub controller.
 */
#include "game/room/effects/daub_bonus_appear_controller.h"

#include "game/room/board/board_controller.h"
#include "game/room/effects/effect_views.h"
#include "game/room/hud/balls_line_view.h"
#include "game/room/play/daub_controllers.h"
#include "game/round/balls_line_feature.h"
#include "game/round/bingo_feature.h"
#include "game/round/board_feature.h"
#include "game/round/daub_feature.h"

namespace Engine {

void DaubBonusAppearController::Animate(
    int cardPosition, int squarePosition, std::shared_ptr<const pellavo::SharedBonus> bonus, const Flight& flight) {
    const auto square = GetFeature<BoardFeature>()->FindSquare(cardPosition, squarePosition);
    if (!square || !GetFeature<BingoFeature>()->CanStillWin(cardPosition)) return;
    // No flight is needed on a daubed square, but whatever the message triggers must still be
    // applied.
    if (square->IsDaubOrFree()) {
        if (bonus) GetFeature<DaubFeature>()->TriggeredBonusesAndBurstPoint(*bonus);
        return;
    }
    // Marking comes before the flight, so a second daub sent to this square meanwhile takes the
    // branch above, unless a layer kept the mark from working.
    square->SetFreeDaub();
    const auto showBall = [number = square->Number](RoomEffectView& view) {
        const auto* const daub = dynamic_cast<DaubBonusAppearView*>(&view);
        if (daub && daub->Ball()) daub->Ball()->SetBallNumber(BallsLineFeature::ConvertToBallData(number), false);
    };
    const Target target{cardPosition, square};
    // The callback owns a share of the message, which keeps it alive until Land receives the plain
    // pointer.
    PlayOnSquare({target, flight.From, flight.Delay, flight.DurationFactor, showBall, flight.Look},
        [this, target, bonus = std::move(bonus), isBomb = flight.IsBomb] { Land(target, bonus.get(), isBomb); });
}

void DaubBonusAppearController::Land(const Target& target, const pellavo::SharedBonus* bonus, bool isBomb) {
    const auto square = Find(target);
    if (!square) return;
    // Mark the square again: if a layer covered it before, marking it had no effect.
    target.Square->SetFreeDaub();
    if (isBomb) GetFeature<DaubFeature>()->DaubSharedBonusSquare(target.CardPosition, target.Square->Number);
    FreeDaubs()->Daub(target.CardPosition, square->Position(), bonus);
}

}  // namespace Engine
