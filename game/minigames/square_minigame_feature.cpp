#include "game/minigames/square_minigame_feature.h"

#include "game/inventory/counted_features.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/round_end/end_game_summary_feature.h"
#include "protocol/cmdDataGameSummary.pb.h"

namespace Engine {

bool SquareMinigameFeature::IsCompleteProgress() const {
    const SquareMinigame* const minigame = ActiveMinigame();
    return minigame && GetFeature<MinigameTokenFeature>()->GetAmount(minigame->ProgressTokenId) >=
                           minigame->InitialTokenProgress.Total;
}

void SquareMinigameFeature::GetTokenNormalSprite(const std::string& tokenId,
                                                 const ResultCallbackOf<stage::Sprite>& onLoaded) const {
    const SquareMinigame* const minigame = ActiveMinigame();
    if (minigame)
        if (const auto found = minigame->TokenSprites.find(tokenId); found != minigame->TokenSprites.end())
            return onLoaded(found->second);
    onLoaded(Result<stage::Sprite>::Failure("no minigame has the token " + tokenId));
}

void SquareMinigameFeature::HandleEndGameSummary(ResultCallback onComplete) {
    const EndGameData& round = GetFeature<EndGameSummaryFeature>()->Data();
    pellavo::Items tokens;
    // Those that came by mail are claimed with the rest of it.
    if (round.IsOfThisRound)
        for (const auto& minigame : round.Response->squareminigames())
            for (const auto& collected : minigame.tokenscollected())
                if (stage::EqualIgnoringCase(collected.type(), "progress"))
                    AddEntry(tokens, ItemType::MinigameToken, collected.amount(), collected.token());
    GetService<InventoryBingoService>()->Deposit(tokens);
    onComplete({});
}

}  // namespace Engine
