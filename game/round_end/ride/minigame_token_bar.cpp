#include "game/round_end/ride/minigame_token_bar.h"

#include "framework/ui/transition.h"
#include "game/inventory/flights/currency_targets.h"
#include "game/inventory/item_kinds.h"
#include "game/minigames/square_minigame_feature.h"
#include "game/round_end/end_game_summary_feature.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "stage/motion/tween.h"

namespace Engine {

REGISTER_SCREEN(EndGameMinigameTokenProgressView, EndGameMinigameTokenProgressController);

void EndGameMinigameTokenProgressController::OnViewLoaded() {
    const auto& summary = *GetFeature<EndGameSummaryFeature>()->Data().Response;
    const SquareMinigame* const minigame = GetFeature<SquareMinigameFeature>()->ActiveMinigame();
    const bool isShown =
        minigame && ItemsTypeFinder::ContainsType(summary.baserewards().items(), ItemType::MinigameToken);
    View()->GetObject().SetActive(isShown);
    if (!isShown) return;
    SetProgress(minigame->InitialTokenProgress.Amount);
    View()->GetTransition()->StartTransition(Transition::TransitionType::In, {});
    const stage::Ref<stage::RectTransform> bar = View()->progressView->GetRect();
    Keep(GetFeature<CurrencyAnimationEffectFeature>()->RegisterCurrencyTarget(
        ItemType::MinigameToken,
        {.TargetTransform = bar,
         .ViewTransform = bar,
         .CurrencyCountingAnimation = [this](std::int64_t tokens, float, std::function<void()> done) {
             RunProgressAnimation(tokens, std::move(done));
         }}));
}

void EndGameMinigameTokenProgressController::RunProgressAnimation(std::int64_t tokens,
                                                                  std::function<void()> onComplete) {
    const MinigameProgress& before = GetFeature<SquareMinigameFeature>()->ActiveMinigame()->InitialTokenProgress;
    const std::int64_t after = std::clamp<std::int64_t>(before.Amount + tokens, 0, before.Total);
    Tweens()
        .Register(stage::Tween::Value(before.Amount, after, View()->animationTime,
                                      [this](std::int64_t amount) { SetProgress(amount); }))
        .OnComplete([this, onComplete = std::move(onComplete)] {
            View()->GetTransition()->StartTransition(Transition::TransitionType::Out, {});
            onComplete();
        });
}

void EndGameMinigameTokenProgressController::SetProgress(std::int64_t amount) {
    const std::int64_t total = GetFeature<SquareMinigameFeature>()->ActiveMinigame()->InitialTokenProgress.Total;
    View()->progressView->SetProgress(static_cast<float>(amount), static_cast<float>(total));
}

}  // namespace Engine
