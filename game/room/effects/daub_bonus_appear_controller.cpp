#include "game/room/effects/daub_bonus_appear_controller.h"

#include "framework/core/timer_service.h"
#include "framework/states/fsm_state.h"
#include "game/room/play/daub_controllers.h"
#include "game/round/bingo_feature.h"
#include "game/round/board_feature.h"
#include "game/round/daub_feature.h"

namespace Engine {

void DaubBonusAppearController::Animate(int cardPosition, int squarePosition,
                                        std::shared_ptr<const pellavo::SharedBonus> bonus, float delay, bool bomb) {
    const auto board = GetFeature<BoardFeature>();
    const auto card = board->FindCard(cardPosition);
    const auto square = card ? card->FindSquare(squarePosition) : nullptr;
    if (!square || board->CheckLock(cardPosition) || GetFeature<BingoFeature>()->CheckBingo(cardPosition)) return;
    if (square->IsDaubOrFree()) {
        if (bonus) GetFeature<DaubFeature>()->TriggeredBonusesAndBurstPoint(*bonus);
        return;
    }
    square->SetFreeDaub();
    GetService<ITimerService>()->StartTimer(
        delay,
        [this, self = shared_from_this(), cardPosition, squarePosition, bonus, bomb] {
            if (!IsDisposed()) Land(cardPosition, squarePosition, bonus.get(), bomb);
        },
        false, {}, TimeMode::RealTime);
}

void DaubBonusAppearController::Land(int cardPosition, int squarePosition, const pellavo::SharedBonus* bonus,
                                     bool bomb) {
    const auto square = GetFeature<BoardFeature>()->FindCard(cardPosition)->FindSquare(squarePosition);
    if (bomb) GetFeature<DaubFeature>()->DaubSharedBonusSquare(cardPosition, square->Number);
    ParentState()->Container().GetChildInHierarchy<FreeDaubController>()->Daub(cardPosition, squarePosition, bonus);
}

}  // namespace Engine
