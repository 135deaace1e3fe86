#include "game/room/effects/bonus_appear_controller.h"

#include <utility>

#include "game/room/board/board_controller.h"
#include "game/room/board/square_token_controller.h"
#include "game/room/effects/bonus_effect_config.h"
#include "game/room/effects/effect_views.h"
#include "game/room/find_in_room.h"
#include "game/room/play/bingo_controller.h"
#include "game/room/play/show_safely.h"
#include "game/round/bingo_feature.h"
#include "game/round/board_feature.h"
#include "game/round/burst_point_feature.h"

namespace Engine {

void BonusAppearController::Animate(int cardPosition, int squarePosition, const Flight& flight) {
    const auto card = GetFeature<BoardFeature>()->FindCard(cardPosition);
    const auto square = card ? card->FindSquare(squarePosition) : nullptr;
    if (!square || !GetFeature<BingoFeature>()->CanStillWin(cardPosition) ||
        GetFeature<BurstPointFeature>()->IsSquareBurstPoint(*card, squarePosition))
        return;
    // Show nothing if a layer covers the bonus, which becomes visible later. Also show nothing on a daubed square,
    // unless the bonus wins immediately.
    if (square->IsLayeredNumber || (square->IsDaubOrFree() && !square->IsInstantBingo)) return;
    const Target target{cardPosition, square};
    // If the player can't see the flight, show the bonus immediately.
    if (!IsCardVisible(cardPosition) || GetFeature<BoardFeature>()->CheckCooldown(cardPosition)) return Land(target);
    const auto bonus = square->Bonus;
    Board()->SquareTokens().LoadPicture(bonus);
    const auto showToken = [this, bonus](RoomEffectView& view) {
        if (bonus && bonus->IsToken()) Board()->SquareTokens().ShowFullPicture(*bonus, view);
    };
    const auto config = bonus ? bonus->BonusConfig : nullptr;
    PlayOnSquare({target, flight.From, flight.Delay, flight.DurationFactor, showToken,
                     config ? config->BonusAppearView : nullptr, flight.IsSilent},
        [this, target] { Land(target); });
}

void BonusAppearController::Land(const Target& target) {
    const auto square = Find(target);
    if (!square) return;
    // Redraw the square, unless the player has daubed it in the meantime.
    if (!target.Square->IsDaubOrFree()) {
        auto redraw = WhileAlive([this, target] {
            if (const auto found = Find(target)) ShowSafely([&] { FindCard(target.CardPosition)->Redraw(*found); });
        });
        redraw();
        // Redraw again when the token's image has loaded.
        return Board()->SquareTokens().LoadPicture(target.Square->Bonus, std::move(redraw));
    }
    if (target.Square->IsInstantBingo)
        FindInRoom<BingoController>(*this)->TryRequestInstantBingo(target.CardPosition, square->Position());
}

}  // namespace Engine
