#include "game/room/board/square_token_controller.h"

#include "framework/ui/sound_service.h"
#include "game/inventory/counted_features.h"
#include "game/minigames/square_minigame_feature.h"
#include "game/room/board/square_controller.h"
#include "game/room/effects/bonus_disappear_controller.h"
#include "game/room/play/picture_guard.h"
#include "game/round/board_feature.h"

namespace Engine {

void SquareTokenController::OnInitialize(ResultCallback operationComplete) {
    _flight = Create<BonusDisappearController>();
    _flight->SetDefaultAssetName("TokenTakeAnim");
    _flight->Initialize();
    if (operationComplete) operationComplete({});
}

bool SquareTokenController::IsComplete() const {
    const SquareMinigame& minigame = *GetFeature<SquareMinigameFeature>()->ActiveMinigame();
    const auto& collected = GetFeature<BoardFeature>()->Data()->AmountByRoundSquareTokenId();
    const auto ofThisRound = collected.find(minigame.ProgressTokenId);
    return GetFeature<MinigameTokenFeature>()->GetAmount(minigame.ProgressTokenId) +
               (ofThisRound == collected.end() ? 0 : ofThisRound->second) >=
           minigame.InitialTokenProgress.Total;
}

void SquareTokenController::DaubToken(SquareController& square) {
    const SquareMinigame* const minigame = GetFeature<SquareMinigameFeature>()->ActiveMinigame();
    const auto bonus = square.Data()->Bonus;
    if (!minigame || !bonus) return;
    const auto fly = [&] {
        ShowSafely([&] { _flight->Animate(square.CardPosition(), *square.View()->BonusTransform(), 0); });
    };
    if (IsComplete()) {
        _pieces.Clear();
        return fly();
    }
    const auto board = GetFeature<BoardFeature>()->Data();
    if (minigame->CompositeTokensTemplate.empty()) {
        board->AddRoundSquareTokens(bonus->Id, bonus->Amount);
        return fly();
    }
    _pieces.Add({bonus->Id, bonus->Amount, square.CardPosition()});
    if (_pieces.TakeWhole(minigame->CompositeTokensTemplate).empty()) return;
    board->AddRoundSquareTokens(minigame->ProgressTokenId, bonus->Amount);
    GetService<SoundService>()->LoadAndPlaySound("sfx_token_fly");
    fly();
}

}  // namespace Engine
