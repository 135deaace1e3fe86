/*
 * Shows the minigame's token bar at the end of a round. Loading creates the bar only if a minigame
 * is active and the base rewards contain tokens. Otherwise _progress stays empty and the intro
 * does nothing. ShowIntroAnimation makes the hidden bar visible, tokens that land on its icon
 * start RunProgressAnimation, and the end of that animation sends the bar out again.
 */
#include "game/round_end/ride/minigame_token_bar.h"

#include "framework/ui/into_image.h"
#include "framework/ui/transition.h"
#include "game/inventory/flights/currency_targets.h"
#include "game/inventory/item_kinds.h"
#include "game/minigames/minigame_config.h"
#include "game/minigames/square_minigame_feature.h"
#include "game/minigames/tokens/token_items.h"
#include "game/round/end_game_summary_feature.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "stage/motion/tween.h"

namespace Engine {

REGISTER_SCREEN(EndGameMinigameTokenProgressView, EndGameMinigameTokenProgressController);

void EndGameMinigameTokenProgressController::OnViewLoaded() {
    const auto& summary = *GetFeature<EndGameSummaryFeature>()->Data().Response;
    const auto minigames = GetFeature<SquareMinigameFeature>();
    const auto& minigame = minigames->ActiveMinigame();
    const bool isShown =
        minigame && ItemsTypeFinder::ContainsType(summary.baserewards().items(), ItemType::MinigameToken);
    if (isShown) {
        const auto config = minigame->MinigameConfig();
        _progress = MinigameTokenProgress::Show(
            {config ? config->TokenProgressBarSkinPrefab() : nullptr, config ? config->TokenIconSkinPrefab() : nullptr,
                View()->_defaultProgressSkinPrefab},
            *View()->_progressSkinParent);
    }
    View()->GetObject().Hide();
    // An empty _progress means that there is nothing to show. Past this line `minigame` is set
    // too, because the bar is created only when there is one.
    if (!_progress) return;
    _before = GetFeature<MinigameTokenFeature>()->GetAmount(minigame->ProgressTokenId());
    _total = minigame->BaseData().ProgressTokensAmountRequired;
    minigames->GetTokenNormalSprite(minigame->ProgressTokenId(), IntoImage(_progress->Token()));
    SetProgress(_before);
    const stage::Ref<stage::RectTransform> token = _progress->Token()->GetRect();
    Keep(GetFeature<CurrencyAnimationEffectFeature>()->RegisterCurrencyTarget(ItemType::MinigameToken,
        {.TargetTransform = token,
            .ViewTransform = token,
            .CurrencyCountingAnimation = [this](std::int64_t tokens, float, std::function<void()> done) {
                RunProgressAnimation(tokens, std::move(done));
            }}));
}

void EndGameMinigameTokenProgressController::ShowIntroAnimation() {
    // Calling this again while the bar is visible doesn't restart the transition.
    if (!_progress || View()->GetObject().IsActive()) return;
    View()->GetObject().Show();
    View()->GetTransition()->StartTransition(Transition::TransitionType::In, {});
}

void EndGameMinigameTokenProgressController::RunProgressAnimation(
    std::int64_t tokens, std::function<void()> onComplete) {
    // The bar stops at its end: with 8 tokens before, 5 new ones and a total of 10, it runs from 8
    // to 10. Counting starts from _before, so `tokens` has to be the whole gain.
    const std::int64_t after = std::clamp<std::int64_t>(_before + tokens, 0, _total);
    Tweens()
        .Register(stage::Tween::Value(
            _before, after, View()->animationTime, [this](std::int64_t amount) { SetProgress(amount); }))
        .OnComplete([this, onComplete = std::move(onComplete)] {
            // The callback doesn't wait until the bar has gone.
            View()->GetTransition()->StartTransition(Transition::TransitionType::Out, {});
            onComplete();
        });
}

void EndGameMinigameTokenProgressController::SetProgress(std::int64_t amount) {
    _progress->SetProgress({.Amount = amount, .Total = _total});
}

}  // namespace Engine
