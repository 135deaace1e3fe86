/*
 * Keeps a progress bar, a text and a prize in step with the mega tokens of the active minigame.
 * Loading finds the token controller, subscribes to its updates and then draws once directly,
 * because the event reports only later changes.
 */
#include "game/minigames/mega_progress.h"

#include "framework/ui/into_image.h"
#include "game/catalogue/package.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/minigames/mega_tokens.h"
#include "game/minigames/square_minigame_feature.h"

namespace Engine {

REGISTER_SCREEN(MinigameMegatokenProgressView, MinigameMegatokenProgressController);

void MinigameMegatokenProgressController::OnViewLoaded() {
    const auto minigames = GetFeature<SquareMinigameFeature>();
    const auto& minigame = minigames->ActiveMinigame();
    if (minigame) _megaTokens = minigame->MegaTokenDataController();
    View()->GetObject().SetActive(_megaTokens != nullptr);
    if (!_megaTokens) return;
    minigames->GetTokenNormalSprite(minigame->BaseData().MegaTokenId, IntoImage(View()->_token));
    Keep(_megaTokens->OnMegaProgressUpdate.Subscribe([this] { Update(); }));
    Update();
}

void MinigameMegatokenProgressController::Update() {
    const MegaProgress progress = _megaTokens->GetVisualMegaProgress();
    View()->progressView->SetProgress(static_cast<float>(progress.Delta), static_cast<float>(progress.DeltaRequired));
    const std::int64_t left = progress.DeltaRequired - progress.Delta;
    // With 7 of 20 tokens this says "13 to go". The text is empty once a single tier is full.
    if (View()->_toGo) View()->_toGo->SetText(left > 0 ? std::to_string(left) + " to go" : "");
    const GameContentPackage* const prize = _megaTokens->PrizeOf(progress);
    // The tier is remembered only if there is a prize. It starts at -1, so the first prize is
    // displayed, and updates within the same tier don't display it again.
    if (prize && std::exchange(_shownTier, progress.TableTier) != progress.TableTier)
        GetService<InventoryBingoService>()->Display(prize->Items, *View()->tierPrize);
}

}  // namespace Engine
